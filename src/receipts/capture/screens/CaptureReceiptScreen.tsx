/*
 * Chooses one of four views from the state of useReceiptCapture: reading, camera, review or
 * retake. The hook holds the state and the actions, and this component only passes them on to the
 * views.
 */
import { useLocalSearchParams } from 'expo-router';
import { useReceiptCapture } from '../useReceiptCapture';
import { CaptureReading } from './CaptureReading';
import { ReceiptCamera } from './ReceiptCamera';
import { RetakeView } from './RetakeView';
import { ReviewView } from './ReviewView';

/** Lets the user photograph a receipt and check the values that were read. */
export function CaptureReceiptScreen() {
  const { date } = useLocalSearchParams<{ date?: string }>();
  const captureControls = useReceiptCapture(date);
  // Reading is checked first, so it hides the camera and the review even if their flags are set.
  // Only the AI mode passes its own status text.
  if (captureControls.readingMode) {
    const isAiReading = captureControls.readingMode === 'with-ai';
    return (
      <CaptureReading
        statusLabel={isAiReading ? 'Đang đọc kỹ hơn bằng AI…' : undefined}
        onCancel={captureControls.enterManually}
      />
    );
  }
  if (captureControls.isCameraOpen) {
    return (
      <ReceiptCamera
        onCapture={captureControls.acceptPhoto}
        onLibrary={captureControls.pickFromGallery}
        onCancel={captureControls.goBack}
        onManual={captureControls.enterManually}
        disabled={!captureControls.isReady}
        isPickingPhoto={captureControls.isPickingPhoto}
      />
    );
  }
  return captureControls.isReceipt ? (
    <ReviewView captureControls={captureControls} />
  ) : (
    <RetakeView captureControls={captureControls} />
  );
}
