/*
 * Renders the basic design components next to each other in their variants, sizes and states. The
 * labels come from `texts`, and most handlers do nothing, so the samples show appearance rather
 * than behavior. The exceptions are the swipeable rows, which raise a visible counter, and the two
 * dialogs, which are opened by the buttons of the last sample. Both dialogs stay mounted after the
 * samples and appear when the shared `dialog` state names them.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '../AppIcon';
import { Chip } from '../Chip';
import { DashedAddCard } from '../DashedAddCard';
import { AlertDialog, ConfirmDialog } from '../dialogs';
import { FigmaButton } from '../FigmaButton';
import { Notice } from '../Notice';
import { Overline } from '../Overline';
import { ReceiptDivider, ReceiptEdge, ReceiptSheet } from '../ReceiptSheet';
import { SectionHeader } from '../SectionHeader';
import { SelectIndicator } from '../SelectIndicator';
import { Skeleton } from '../Skeleton';
import { SwipeableRow } from '../SwipeableRow';
import { TandryText } from '../TandryText';
import { TransactionRow } from '../TransactionRow';
import { figmaType } from '../tokens';
import { Sample } from './Sample';
import { doNothing, type SampleTexts } from './sampleTexts';

/**
 * Each variant is rendered twice: in the default size, and in the medium size with an icon. `as
 * const` keeps the literal types, so that the values fit the `variant` prop; a plain array would
 * widen them to string.
 */
const buttonVariants = ['primary', 'secondary', 'outline', 'text', 'coral'] as const;
/**
 * Each tone is shown in the default and in the small size, with a different label for each size.
 */
const chipTones = ['neutral', 'success', 'warning', 'outline'] as const;

/**
 * The name at the start tells which text style a line shows. The Vietnamese letters carry stacked
 * marks, so a line height that is too small for a style becomes visible as clipped text. The
 * digits and the currency sign show whether the font has them too.
 */
const getSampleText = (name: string) => `${name} · Ngưỡng hũ 1.250.000 ₫`;

export function BasicSamples({ texts }: { texts: SampleTexts }) {
  // One value for both dialogs instead of two flags, so they can't be open at the same time. Null
  // means that neither is open.
  const [dialog, setDialog] = useState<'question' | 'alert' | null>(null);
  // Counts the actions of both swipeable rows together. The rows update it with a function, so two
  // actions before the next render still add 2. The total is rendered with the test ID "swipes",
  // where a test can read it.
  const [swipes, setSwipes] = useState(0);
  // Serves as cancel, confirm and close handler, because the dialogs don't close themselves.
  // Confirming therefore has no other effect here.
  const closeDialog = () => setDialog(null);
  // Lists made from the same array, such as the two button lists, can repeat their keys, because
  // React compares keys only within one array. The text styles are read from `figmaType`, so a new
  // style appears here without a change. Some samples use extreme content on purpose of
  // comparison: the income row has a very long amount and neither `meta` nor `onPress`, next to a
  // row that has both. The amounts are finished strings and aren't formatted here.
  return (
    <>
      <Sample name="figmaType">
        {Object.entries(figmaType).map(([name, style]) => (
          <TandryText key={name} numberOfLines={1} style={style}>
            {getSampleText(name)}
          </TandryText>
        ))}
      </Sample>
      <Sample name="FigmaButton" row>
        {buttonVariants.map((variant) => (
          <FigmaButton key={variant} label={texts.save} variant={variant} onPress={doNothing} />
        ))}
        {buttonVariants.map((variant) => (
          <FigmaButton
            key={variant}
            label={texts.later}
            variant={variant}
            size="medium"
            icon="plus"
            onPress={doNothing}
          />
        ))}
        <FigmaButton label={texts.save} busy onPress={doNothing} />
        <FigmaButton label={texts.save} disabled onPress={doNothing} />
        <FigmaButton label={texts.explanation} variant="coral" fullWidth onPress={doNothing} />
      </Sample>
      <Sample name="Chip" row>
        {chipTones.map((tone) => (
          <Chip key={tone} label={texts.due} tone={tone} />
        ))}
        {chipTones.map((tone) => (
          <Chip key={tone} label={texts.done} tone={tone} size="small" />
        ))}
        <Chip label={texts.all} onPress={doNothing} />
      </Sample>
      <Sample name="Notice">
        <Notice body={texts.explanation} />
        <Notice tone="success" title={texts.done} body={texts.notice} />
        <Notice
          tone="warning"
          title={texts.due}
          body={texts.notice}
          action={<FigmaButton label={texts.later} variant="secondary" size="medium" onPress={doNothing} />}
        />
      </Sample>
      <Sample name="SectionHeader">
        <SectionHeader overline={texts.month} title={texts.wallets} />
        <SectionHeader title={texts.wallets} action="link" actionLabel={texts.all} onAction={doNothing} />
        <SectionHeader
          overline={texts.month}
          title={texts.wallets}
          action="add"
          actionLabel={texts.pocket}
          onAction={doNothing}
        />
      </Sample>
      <Sample name="ReceiptSheet">
        <ReceiptSheet style={styles.receipt}>
          <Overline>{texts.month}</Overline>
          <TransactionRow
            tile={<AppIcon name="silverware-fork-knife" size={18} />}
            title={texts.lunch}
            meta={texts.food}
            amount="−1.285.000 ₫"
            onPress={doNothing}
          />
          <ReceiptDivider />
          <TransactionRow
            tile={<AppIcon name="cash" size={18} />}
            title={texts.salary}
            amount="+9.000.000.000.000 ₫"
          />
        </ReceiptSheet>
        <View style={styles.torn}>
          <ReceiptEdge direction="top" />
          <Overline muted={false}>{texts.expense}</Overline>
          <ReceiptEdge />
        </View>
      </Sample>
      <Sample name="SwipeableRow">
        {(['danger', 'primary'] as const).map((tone) => (
          <SwipeableRow
            key={tone}
            tone={tone}
            actionLabel={texts.archive}
            onAction={() => setSwipes((count) => count + 1)}
          >
            <TransactionRow
              tile={<AppIcon name="silverware-fork-knife" size={18} />}
              title={texts.lunch}
              meta={texts.food}
              amount="−85.000 ₫"
              onPress={doNothing}
            />
          </SwipeableRow>
        ))}
        <TandryText testID="swipes">{String(swipes)}</TandryText>
      </Sample>
      <Sample name="SelectIndicator" row>
        {['circle', 'square'].map((shape) => (
          <View key={shape} style={styles.marks}>
            <SelectIndicator checked shape={shape} />
            <SelectIndicator checked={false} shape={shape} />
          </View>
        ))}
      </Sample>
      <Sample name="DashedAddCard">
        <DashedAddCard label={texts.pocket} description={texts.pocketHint} onPress={doNothing} />
        <DashedAddCard label={texts.pocket} layout="card" onPress={doNothing} />
      </Sample>
      <Sample name="Skeleton">
        <Skeleton width="60%" height={12} />
        <Skeleton width={180} height={44} radius={14} />
      </Sample>
      <Sample name="dialogs" row>
        <FigmaButton label="ConfirmDialog" variant="outline" onPress={() => setDialog('question')} />
        <FigmaButton label="AlertDialog" variant="outline" onPress={() => setDialog('alert')} />
      </Sample>
      <ConfirmDialog
        visible={dialog === 'question'}
        title={texts.remove}
        body={texts.explanation}
        cancelLabel={texts.later}
        confirmLabel={texts.archive}
        onCancel={closeDialog}
        onConfirm={closeDialog}
      />
      <AlertDialog
        visible={dialog === 'alert'}
        title={texts.due}
        body={texts.notice}
        actionLabel={texts.later}
        onClose={closeDialog}
      />
    </>
  );
}

/**
 * `torn` surrounds two receipt edges that are used without a `ReceiptSheet`, so it has to supply
 * the padding around the text and the distance to the sheet above. `marks` keeps the checked and
 * the unchecked indicator of one shape together in the sample's row.
 */
const styles = StyleSheet.create({
  receipt: { padding: 16 },
  torn: { marginVertical: 12, paddingVertical: 16, paddingHorizontal: 16 },
  marks: { flexDirection: 'row', gap: 10 },
});
