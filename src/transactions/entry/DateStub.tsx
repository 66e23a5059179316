import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useFigmaCopy } from '../transactionCopy';

interface DateStubProps {
  date: Date;
  today: boolean;
  /** The date as the reader writes it. */
  dateText: string;
  wallet: string | undefined;
}

/** A small ticket that lies on the amount's paper: when, and from which wallet. */
export function DateStub({ date, today, dateText, wallet }: DateStubProps) {
  const { styles } = useMobileStyles(makeStyles);
  const copy = useFigmaCopy();
  return (
    <View style={styles.stub}>
      <Overline muted={false}>
        {today
          ? copy('stubToday', { date: `${date.getDate()}/${date.getMonth() + 1}` })
          : copy('stubDate', { date: dateText })}
      </Overline>
      {wallet ? (
        <TandryText numberOfLines={1} style={styles.wallet}>
          {wallet}
        </TandryText>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    stub: {
      zIndex: 1,
      alignSelf: 'flex-end',
      maxWidth: '50%',
      marginRight: 12,
      marginBottom: -20,
      paddingVertical: 6,
      paddingHorizontal: 12,
      borderRadius: 8,
      backgroundColor: colors.elevated,
      transform: [{ rotate: '3deg' }],
      ...figmaShadow('stub'),
    },
    wallet: { ...figmaType.tab, color: colors.muted },
  });
