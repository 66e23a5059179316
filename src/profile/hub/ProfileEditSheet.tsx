/*
 * Draws the form for the user's name, currency, persona and goal. The form keeps no values itself:
 * it shows `editedFields`, reports each change through `changeFields` and leaves the saving to
 * `save`. The three choices share `ChoiceGroup`, which draws one chip for each option. The caller
 * decides when the sheet is visible and what its status line says.
 */
import { StyleSheet, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { FieldRow, GroupLabel, PaperGroup } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { goalChoices, mainCurrencies, personaChoices } from '../onboarding/answers';
import { Avatar } from './ProfileHeader';
import { StatusLine } from './StatusLine';
import type { ProfileEdit } from './useProfileEdit';
import { useProfileTexts } from './useProfileTexts';

interface ProfileEditSheetProps {
  visible: boolean;
  /**
   * The name shown in the avatar. It comes separately from the edited fields, so the avatar
   * doesn't change with each letter typed.
   */
  savedName: string;
  /**
   * The unsaved values and the functions that change and save them. They belong to the caller, so
   * this component doesn't reset them when the sheet closes.
   */
  profileEdit: ProfileEdit;
  /**
   * Passed to the save button only; the fields stay editable while it is set.
   */
  busy: boolean;
  status: string | null;
  onClose: () => void;
}

/** A form where the user can edit the name and the answers from the onboarding. */
export function ProfileEditSheet({
  visible,
  savedName,
  profileEdit: { editedFields, changeFields, save },
  busy,
  status,
  onClose,
}: ProfileEditSheetProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const profileTexts = useProfileTexts();
  // Each control passes just its own field, such as `{ goal }` when a goal is chosen, so
  // `changeFields` has to keep the others.
  return (
    <ActionSheet title={profileTexts.editTitle} visible={visible} onClose={onClose}>
      <View style={styles.column}>
        <View style={styles.avatar}>
          <Avatar name={savedName} />
          <TandryText style={styles.avatarLabel}>{profileTexts.avatar}</TandryText>
        </View>
        <PaperGroup>
          <FieldRow icon="account-outline" meta={profileTexts.displayName} trailing="none">
            <TandryTextInput
              value={editedFields.display_name}
              onChangeText={(display_name) => changeFields({ display_name })}
              maxLength={120}
              autoCapitalize="words"
              accessibilityLabel={t('Tên hiển thị')}
              placeholder={t('Bạn của TanDry')}
            />
          </FieldRow>
        </PaperGroup>
        <ChoiceGroup
          label={profileTexts.currency}
          options={mainCurrencies}
          selected={editedFields.currency_code}
          select={(currency_code) => changeFields({ currency_code })}
        />
        <ChoiceGroup
          label={profileTexts.persona}
          options={personaChoices}
          selected={editedFields.persona}
          select={(persona) => changeFields({ persona })}
        />
        <ChoiceGroup
          label={profileTexts.goal}
          options={goalChoices}
          selected={editedFields.goal}
          select={(goal) => changeFields({ goal })}
        />
        <StatusLine status={status} />
        <FigmaButton fullWidth label={profileTexts.save} busy={busy} onPress={save} />
      </View>
    </ActionSheet>
  );
}

interface ChoiceGroupProps {
  label: string;
  /** The values that the user can choose. They are stored in Vietnamese and translated on the screen. */
  options: readonly string[];
  /**
   * Must equal one of the options exactly to mark a chip. If it matches none, such as an empty
   * string before the first answer, no chip is marked.
   */
  selected: string;
  /**
   * Gets the stored value, not the translated label. Pressing the marked chip passes the same
   * value again, so a choice can be changed here but not cleared.
   */
  select: (option: string) => void;
}

/**
 * Works for any list of texts, with the selection kept by the caller. The options also serve as
 * React keys, so a list must not contain the same one twice.
 */
export function ChoiceGroup({ label, options, selected, select }: ChoiceGroupProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  return (
    <View>
      <GroupLabel muted>{label}</GroupLabel>
      <View style={styles.choices}>
        {options.map((option) => (
          <Chip
            key={option}
            label={t(option)}
            tone={option === selected ? 'neutral' : 'outline'}
            selected={option === selected}
            onPress={() => select(option)}
          />
        ))}
      </View>
    </View>
  );
}

/**
 * Both components use these styles. Chips that don't fit in a row wrap onto the next one;
 * `columnGap` adds space only between chips side by side, not between the rows.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 16 },
    avatar: { flexDirection: 'row', alignItems: 'center', gap: 14 },
    avatarLabel: { ...figmaType.bodySmall, color: colors.muted },
    choices: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  });
