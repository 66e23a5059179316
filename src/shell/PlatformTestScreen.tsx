import { type RefObject, useRef, useState } from 'react';
import { Button, StyleSheet, Text, TextInput, View } from 'react-native';
import * as cover from '@/src/platform/appCovered';
import * as camera from '@/src/platform/camera';
import * as database from '@/src/platform/database';
import * as device from '@/src/platform/device';
import * as encryption from '@/src/platform/encryption';
import * as files from '@/src/platform/files';
import * as http from '@/src/platform/http';
import * as images from '@/src/platform/images';
import * as notifications from '@/src/platform/notifications';
import { Overlay } from '@/src/platform/Overlay';
import * as phoneProof from '@/src/platform/phoneAuth';
import * as picker from '@/src/platform/picker';
import * as questions from '@/src/platform/questions';
import * as screenLock from '@/src/platform/screenLock';
import * as secrets from '@/src/platform/secrets';
import * as sharing from '@/src/platform/sharing';
import { textReader } from '@/src/platform/textReader';
import * as webPages from '@/src/platform/webPages';

const platformModules = {
  camera,
  cover,
  database,
  device,
  files,
  http,
  images,
  notifications,
  phoneProof,
  picker,
  questions,
  encryption,
  secrets,
  sharing,
  textReader,
  screenLock,
  webPages,
};

declare global {
  var platform: typeof platformModules & { liveCamera: RefObject<camera.LiveCameraHandle | null> };
}

/** A screen for developers and tests. It lets them call the functions of `src/platform`. */
export function PlatformTestScreen() {
  const [open, setOpen] = useState<'sheet' | 'camera' | null>(null);
  const [cameraState, setCameraState] = useState('starting');
  const liveCamera = useRef<camera.LiveCameraHandle>(null);
  globalThis.platform = { ...platformModules, liveCamera };
  return (
    <View style={styles.screen}>
      <Text>globalThis.platform</Text>
      <Button title="Open a sheet" onPress={() => setOpen('sheet')} />
      <Button title="Open the camera" onPress={() => setOpen('camera')} />
      <Overlay visible={open === 'sheet'} animation="slide" onRequestClose={() => setOpen(null)}>
        <View style={styles.sheet}>
          <TextInput autoFocus placeholder="A note" />
        </View>
      </Overlay>
      {open === 'camera' && (
        <camera.LiveCamera
          ref={liveCamera}
          torch={false}
          onReady={() => setCameraState('ready')}
          onError={setCameraState}
          style={styles.camera}
        />
      )}
      {open === 'camera' && <Text>Camera: {cameraState}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, gap: 12, padding: 24 },
  sheet: { marginTop: 'auto', padding: 24, backgroundColor: 'white' },
  camera: { height: 300 },
});
