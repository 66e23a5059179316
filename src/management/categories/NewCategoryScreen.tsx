import { useState } from 'react';
import { resolvePaperAsset } from '@/src/design/paperAssets';
import { routes } from '@/src/design/routes';
import { Surface } from '@/src/design/Surface';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TopAppBar } from '@/src/design/TopAppBar';
import { requireOwner } from '@/src/session/requireOwner';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { FormFooter } from '../FormFooter';
import { useManagementCopy } from '../managementCopy';
import { useFormSave } from '../useFormSave';
import { CategoryFields, type CategoryRequest } from './CategoryFields';
import { categoryColors } from './categoryOptions';

export const NewCategoryScreen = requireOwner(function NewCategoryScreen() {
  const t = useManagementCopy();
  const { createCategory } = useTransactions();
  const formSave = useFormSave(routes.categories);
  const [form, setForm] = useState<CategoryRequest>({
    color: categoryColors[0],
    kind: 'expense',
    name: '',
    icon: 'shopping',
  });

  const saveNewCategory = () => {
    const name = form.name.trim();
    if (!name) return formSave.setError('Hãy nhập tên danh mục.');
    void formSave.save(
      () => createCategory({ ...form, name }),
      'Không tạo được danh mục. Tên có thể đã tồn tại.',
    );
  };

  return (
    <TandryScreen>
      <TopAppBar
        title={t('Danh mục mới')}
        subtitle={t('Tạo nhóm riêng để theo dõi thu chi đúng với thói quen của bạn.')}
        illustration={resolvePaperAsset(form.icon ?? '')}
        backDisabled={formSave.busy !== null}
      />
      <Surface>
        <CategoryFields
          form={form}
          onChange={(fields) => setForm((previous) => ({ ...previous, ...fields }))}
          nameInputProps={{ placeholder: t('Ví dụ: Ăn uống'), autoCapitalize: 'sentences' }}
        />
        <FormFooter
          formSave={formSave}
          t={t}
          saveButton={{ label: t('Tạo danh mục'), onPress: saveNewCategory }}
        />
      </Surface>
    </TandryScreen>
  );
});
