import { useLocalSearchParams } from 'expo-router';
import { useReceiptCapture } from '../useReceiptCapture';
import { CaptureReading } from './CaptureReading';
import { ReceiptCamera } from './ReceiptCamera';
import { RetakeView } from './RetakeView';
import { ReviewView } from './ReviewView';

/** From a photo of a receipt to the form of its transaction. */
export function CaptureReceiptScreen() {
  const { date } = useLocalSearchParams<{ date?: string }>();
  const capture = useReceiptCapture(date);
  if (capture.reading) {
    const withAi = capture.reading === 'with-ai';
    return (
      <CaptureReading
        statusLabel={withAi ? 'Đang đọc kỹ hơn bằng AI…' : undefined}
        onCancel={capture.enterByHand}
      />
    );
  }
  if (capture.atCamera) {
    return (
      <ReceiptCamera
        onCapture={capture.acceptPhoto}
        onLibrary={capture.pickFromGallery}
        onCancel={capture.leave}
        onManual={capture.enterByHand}
        disabled={!capture.ready}
        picking={capture.picking}
      />
    );
  }
  return capture.isReceipt ? <ReviewView capture={capture} /> : <RetakeView capture={capture} />;
}
