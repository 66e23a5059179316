/*
 * Runs the text recognition over a fixed set of photos on the phone and writes a result for each.
 * The manifest is read first, then runCorpus gets one function that loads a photo and one that
 * stores a result. The page shows the progress, and it is available only if the build flag,
 * application id and documents folder pass qaEnabled.
 */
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
  corpusPhotoCount,
  qaEnabled,
  readCorpusManifest,
  readCorpusPhoto,
  runCorpus,
  writeCorpusResult,
} from '../qaCorpus';

/**
 * Worked out once when the module loads, so it can't change while the app runs.
 */
const isQaEnabled = qaEnabled(process.env.EXPO_PUBLIC_QA_BUILD === '1', applicationId, documentsFolder);
const corpusFolder = `${documentsFolder}qa-ocr/`;

/** A test page that shows how well the app reads receipt photos. */
export function QaOcrCorpus() {
  const { styles } = useMobileStyles(makeStyles);
  const [status, setStatus] = useState('Ready');
  const [running, setRunning] = useState(false);
  // Comes after the hooks, because React needs them to run in the same order on every render.
  if (!isQaEnabled) return <TandryText>Unavailable</TandryText>;

  const readAllPhotos = async () => {
    setRunning(true);
    try {
      let finishedPhotoCount = 0;
      await runCorpus(
        await readCorpusManifest(corpusFolder),
        (entry) => readCorpusPhoto(corpusFolder, entry),
        async (result) => {
          // The result is written before it is counted, so the status never includes one that
          // failed to save.
          await writeCorpusResult(corpusFolder, result);
          finishedPhotoCount += 1;
          setStatus(`${finishedPhotoCount}/${corpusPhotoCount} ${result.name}`);
        },
      );
      setStatus(`Complete: ${corpusPhotoCount}/${corpusPhotoCount}. Results saved privately.`);
    } catch (error) {
      // Results written before the error aren't removed here. A thrown value that isn't an Error
      // is shown as text.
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
        <FigmaButton label={`Run ${corpusPhotoCount} images`} disabled={running} onPress={readAllPhotos} />
      </View>
    </TandryScreen>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { gap: 16 },
    title: { ...figmaType.titleSection, color: colors.text },
  });
