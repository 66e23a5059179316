import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { applicationId } from '@/src/platform/device';
import { documentsFolder } from '@/src/platform/files';
import {
  corpusSize,
  qaEnabled,
  readCorpusPhoto,
  readManifest,
  runCorpus,
  writeCorpusResult,
} from '../qaCorpus';

const enabled = qaEnabled(process.env.EXPO_PUBLIC_QA_BUILD === '1', applicationId, documentsFolder);
const folder = `${documentsFolder}qa-ocr/`;

/** Measures the reading of receipts on a phone, with photos that its tester has put there. */
export function QaOcrCorpus() {
  const { styles } = useMobileStyles(makeStyles);
  const [status, setStatus] = useState('Ready');
  const [running, setRunning] = useState(false);
  if (!enabled) return <TandryText>Unavailable</TandryText>;

  const run = async () => {
    setRunning(true);
    try {
      let reported = 0;
      await runCorpus(
        await readManifest(folder),
        (entry) => readCorpusPhoto(folder, entry),
        async (result) => {
          await writeCorpusResult(folder, result);
          reported += 1;
          setStatus(`${reported}/${corpusSize} ${result.name}`);
        },
      );
      setStatus(`Complete: ${corpusSize}/${corpusSize}. Results saved privately.`);
    } catch (error) {
      setStatus(`Stopped: ${error instanceof Error ? error.message : error}`);
    } finally {
      setRunning(false);
    }
  };

  return (
    <TandryScreen>
      <View style={styles.page}>
        <TandryText style={styles.title}>QA OCR corpus (no transaction save)</TandryText>
        <TandryText>{status}</TandryText>
        <FigmaButton label={`Run ${corpusSize} images`} disabled={running} onPress={run} />
      </View>
    </TandryScreen>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { gap: 16 },
    title: { ...figmaType.titleSection, color: colors.text },
  });
