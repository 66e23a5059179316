import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import { DangerAction, PrimaryAction } from '@/src/design/actionButtons';
import { useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import { ClearableDateField, type ClearableDateFieldProps } from '@/src/design/ClearableDateField';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Notice } from '@/src/design/Notice';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { onBackButton } from '@/src/platform/device';
import { KeepsakeIntro } from './KeepsakeIntro';
import { KeepsakePhoto } from './KeepsakePhoto';
import { keepsakeCategories } from './keepsake';
import { type KeepsakeEditorProps, useKeepsakeEditor } from './useKeepsakeEditor';

/** The form to create or edit a keepsake: a purchased item with a photo and a warranty. */
export function KeepsakeEditor(props: KeepsakeEditorProps) {
  const { repository, item, isRejected } = props;
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const { t: tConflicts } = useTranslation('conflicts');
  const { form, change, pickedUri, photoFailed, notice, busy, ...editor } = useKeepsakeEditor(props);
  const closeEditor = useEffectEvent(editor.close);
  useEffect(
    () =>
      onBackButton(() => {
        closeEditor();
        return true;
      }),
    [],
  );

  const visiblePhotoUri = pickedUri ?? item?.photoUri;
  return (
    <TandryScreen>
      <TopAppBar
        title={t(item ? 'Chỉnh sửa món đồ' : 'Một món đồ mới')}
        backDisabled={editor.isSavingOrDeleting}
        onBack={editor.close}
      />
      <View style={styles.form}>
        <KeepsakeIntro />
        {isRejected && item?.version ? (
          <Notice
            tone="warning"
            body={tConflicts('reason')}
            action={
              <FigmaButton
                variant="outline"
                size="medium"
                label={tConflicts('keepServer')}
                disabled={busy !== null}
                onPress={editor.discardRejectedChange}
              />
            }
          />
        ) : null}
        <LabeledField label={t('Danh mục món đồ')}>
          <View accessibilityRole="radiogroup" style={styles.chips}>
            {keepsakeCategories.map((category) => (
              <ChoiceChip
                key={category}
                label={t(category)}
                checked={category === form.category}
                onPress={() => change({ category })}
              />
            ))}
          </View>
        </LabeledField>
        {visiblePhotoUri ? (
          <KeepsakePhoto
            key={visiblePhotoUri}
            owner={repository.owner}
            uri={visiblePhotoUri}
            picked={pickedUri !== null}
            accessibilityLabel={t('Ảnh món đồ')}
            style={styles.photo}
          />
        ) : null}
        <FigmaButton
          variant="outline"
          icon="image-outline"
          label={t('Chọn ảnh món đồ')}
          busy={busy === 'photo'}
          disabled={busy !== null}
          onPress={editor.choosePhoto}
        />
        {photoFailed ? <ErrorText>{t('Không chọn được ảnh. Hãy thử lại.')}</ErrorText> : null}
        <LabeledField label={t('Tên món đồ')}>
          <TandryTextInput
            value={form.title}
            onChangeText={(title) => change({ title })}
            accessibilityLabel={t('Tên món đồ')}
          />
        </LabeledField>
        <LabeledField label={t('Giá trị')}>
          <TandryTextInput
            money
            selectTextOnFocus
            keyboardType="number-pad"
            value={form.amount}
            onChangeText={(amount) => change({ amount })}
            accessibilityLabel={t('Giá trị món đồ')}
          />
        </LabeledField>
        <LabeledField label={t('Ghi chú')}>
          <TandryTextInput
            multiline
            value={form.note}
            onChangeText={(note) => change({ note })}
            accessibilityLabel={t('Ghi chú món đồ')}
            style={styles.note}
          />
        </LabeledField>
        <DateField
          label={t('Hạn bảo hành')}
          value={form.warrantyUntil}
          onChange={(warrantyUntil) => change({ warrantyUntil })}
        />
        <DateField
          label={t('Hạn đổi trả')}
          value={form.returnUntil}
          onChange={(returnUntil) => change({ returnUntil })}
        />
        {notice ? <ErrorText>{t(notice)}</ErrorText> : null}
        <PrimaryAction
          label={t('Lưu món đồ')}
          busy={busy === 'save'}
          disabled={busy !== null}
          onPress={editor.save}
        />
        {item ? (
          <DangerAction label={t('Xóa món đồ')} disabled={busy !== null} onPress={editor.remove} />
        ) : null}
      </View>
    </TandryScreen>
  );
}

/** Shows an error message. */
function ErrorText({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText accessibilityLiveRegion="polite" style={styles.errorText}>
      {children}
    </TandryText>
  );
}

function LabeledField({ label, children }: { label: string; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.field}>
      <TandryText style={styles.label}>{label}</TandryText>
      {children}
    </View>
  );
}

const DateField = (props: ClearableDateFieldProps) => (
  <LabeledField label={props.label}>
    <ClearableDateField {...props} />
  </LabeledField>
);

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    form: { gap: 16 },
    errorText: { ...figmaType.bodyStrong, color: colors.danger },
    field: { gap: 6 },
    label: { ...figmaType.captionStrong, color: colors.muted },
    chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
    photo: { alignSelf: 'stretch', height: 220, borderRadius: figmaRadii.receipt },
    note: { minHeight: 96, textAlignVertical: 'top' },
  });
