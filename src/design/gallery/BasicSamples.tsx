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
import { nothing, type Words } from './sampleTexts';

const variants = ['primary', 'secondary', 'outline', 'text', 'coral'] as const;
const tones = ['neutral', 'success', 'warning', 'outline'] as const;

const typeSample = (name: string) => `${name} · Ngưỡng hũ 1.250.000 ₫`;

export function PaperSamples({ words }: { words: Words }) {
  const [dialog, setDialog] = useState<'question' | 'alert' | null>(null);
  const [swipes, setSwipes] = useState(0);
  const close = () => setDialog(null);
  return (
    <>
      <Sample name="figmaType">
        {Object.entries(figmaType).map(([name, style]) => (
          <TandryText key={name} numberOfLines={1} style={style}>
            {typeSample(name)}
          </TandryText>
        ))}
      </Sample>
      <Sample name="FigmaButton" row>
        {variants.map((variant) => (
          <FigmaButton key={variant} label={words.save} variant={variant} onPress={nothing} />
        ))}
        {variants.map((variant) => (
          <FigmaButton
            key={variant}
            label={words.later}
            variant={variant}
            size="medium"
            icon="plus"
            onPress={nothing}
          />
        ))}
        <FigmaButton label={words.save} busy onPress={nothing} />
        <FigmaButton label={words.save} disabled onPress={nothing} />
        <FigmaButton label={words.explanation} variant="coral" fullWidth onPress={nothing} />
      </Sample>
      <Sample name="Chip" row>
        {tones.map((tone) => (
          <Chip key={tone} label={words.due} tone={tone} />
        ))}
        {tones.map((tone) => (
          <Chip key={tone} label={words.done} tone={tone} size="small" />
        ))}
        <Chip label={words.all} onPress={nothing} />
      </Sample>
      <Sample name="Notice">
        <Notice body={words.explanation} />
        <Notice tone="success" title={words.done} body={words.notice} />
        <Notice
          tone="warning"
          title={words.due}
          body={words.notice}
          action={<FigmaButton label={words.later} variant="secondary" size="medium" onPress={nothing} />}
        />
      </Sample>
      <Sample name="SectionHeader">
        <SectionHeader overline={words.month} title={words.wallets} />
        <SectionHeader title={words.wallets} action="link" actionLabel={words.all} onAction={nothing} />
        <SectionHeader
          overline={words.month}
          title={words.wallets}
          action="add"
          actionLabel={words.pocket}
          onAction={nothing}
        />
      </Sample>
      <Sample name="ReceiptSheet">
        <ReceiptSheet style={styles.receipt}>
          <Overline>{words.month}</Overline>
          <TransactionRow
            tile={<AppIcon name="silverware-fork-knife" size={18} />}
            title={words.lunch}
            meta={words.food}
            amount="−1.285.000 ₫"
            onPress={nothing}
          />
          <ReceiptDivider />
          <TransactionRow
            tile={<AppIcon name="cash" size={18} />}
            title={words.salary}
            amount="+9.000.000.000.000 ₫"
          />
        </ReceiptSheet>
        <View style={styles.torn}>
          <ReceiptEdge direction="top" />
          <Overline muted={false}>{words.expense}</Overline>
          <ReceiptEdge />
        </View>
      </Sample>
      <Sample name="SwipeableRow">
        {(['danger', 'primary'] as const).map((tone) => (
          <SwipeableRow
            key={tone}
            tone={tone}
            actionLabel={words.archive}
            onAction={() => setSwipes((count) => count + 1)}
          >
            <TransactionRow
              tile={<AppIcon name="silverware-fork-knife" size={18} />}
              title={words.lunch}
              meta={words.food}
              amount="−85.000 ₫"
              onPress={nothing}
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
        <DashedAddCard label={words.pocket} description={words.pocketHint} onPress={nothing} />
        <DashedAddCard label={words.pocket} layout="card" onPress={nothing} />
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
        title={words.remove}
        body={words.explanation}
        cancelLabel={words.later}
        confirmLabel={words.archive}
        onCancel={close}
        onConfirm={close}
      />
      <AlertDialog
        visible={dialog === 'alert'}
        title={words.due}
        body={words.notice}
        actionLabel={words.later}
        onClose={close}
      />
    </>
  );
}

const styles = StyleSheet.create({
  receipt: { padding: 16 },
  torn: { marginVertical: 12, paddingVertical: 16, paddingHorizontal: 16 },
  marks: { flexDirection: 'row', gap: 10 },
});
