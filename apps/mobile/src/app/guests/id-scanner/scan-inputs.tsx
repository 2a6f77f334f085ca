import { useAppForeground, useStore } from '@brivel/core';
import { BarcodeScannerView } from '@brivel/peripherals/views';
import { Button, makeStyles, space, Stack, Text, TextField, Touchable } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { TextInput, View } from 'react-native';
import type { IdScannerFlow } from './id-scanner-flow';

const LICENSE_FORMATS = ['pdf-417'] as const;
/** What a scanner may send for them besides Enter, which the field takes as its text. */
const LINE_ENDS = ['Tab', 'ArrowDown'];
/** The button that was pressed to get here takes the focus a moment after the field has. */
const REFOCUS_MS = 200;

interface InputProps {
  readonly flow: IdScannerFlow;
}

export function WedgeInput({ flow }: InputProps) {
  const styles = useStyles();
  const field = useRef<TextInput>(null);
  const scans = useStore(flow, (state) => state.wedgeScans);
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), REFOCUS_MS);
    return () => clearTimeout(timer);
  }, []);
  useEffect(() => {
    if (scans > 0) field.current?.clear();
  }, [scans]);

  return (
    <View>
      <Touchable onPress={() => field.current?.focus()} style={styles.target}>
        <View style={styles.circle}>
          <Text variant="title" role="none" tone="onPrimary">
            ID
          </Text>
        </View>
        <Text variant="heading" role="none">
          TAP TO SCAN
        </Text>
        <Stack gap="none">
          <Text tone="muted" align="center">
            Connect a USB-OTG barcode scanner (Zebra DS9308)
          </Text>
          <Text tone="muted" align="center">
            and scan the back of the ID
          </Text>
        </Stack>
      </Touchable>
      <TextInput
        ref={field}
        aria-label="Scanner input"
        autoFocus
        multiline
        caretHidden
        showSoftInputOnFocus={false}
        submitBehavior="newline"
        autoCapitalize="none"
        autoComplete="off"
        autoCorrect={false}
        onChangeText={flow.readWedge}
        onKeyPress={(event) => {
          if (LINE_ENDS.includes(event.nativeEvent.key) && flow.readWedgeLineEnd()) event.preventDefault();
        }}
        style={styles.hidden}
      />
    </View>
  );
}

export function CameraInput({ flow }: InputProps) {
  const styles = useStyles();
  const isFocused = useIsFocused();
  const isInForeground = useAppForeground();
  const lookingUp = useStore(flow, (state) => state.lookingUp);
  return (
    <>
      <View style={styles.camera}>
        {isFocused && (
          <BarcodeScannerView
            formats={LICENSE_FORMATS}
            active={isInForeground && !lookingUp}
            onScan={({ barcode }) => flow.scan(barcode)}
            onError={flow.showCameraError}
          />
        )}
      </View>
      <Text tone="muted" align="center">
        Point the camera at the back of the ID (PDF417 barcode).
      </Text>
    </>
  );
}

export function ManualInput({ flow }: InputProps) {
  const pasted = useStore(flow, (state) => state.pasted);
  return (
    <>
      <TextField
        label="Paste raw barcode data:"
        placeholder={'@\nANSI 636014...'}
        multiline
        numberOfLines={6}
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        value={pasted}
        onChangeText={flow.paste}
      />
      <Button large label="Parse Data" disabled={!pasted.trim()} onPress={flow.parsePasted} />
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  target: {
    width: '100%',
    maxWidth: 360,
    aspectRatio: 1,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.lg,
    padding: space.lg,
    borderWidth: 2,
    borderStyle: 'dashed',
    borderColor: theme.primary,
    borderRadius: 24,
    backgroundColor: theme.surface,
  },
  circle: {
    width: 88,
    height: 88,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 44,
    backgroundColor: theme.primary,
  },
  hidden: { position: 'absolute', top: 0, width: 1, height: 1, opacity: 0 },
  camera: { height: 340, overflow: 'hidden', borderRadius: theme.radiusXl, backgroundColor: theme.surface },
}));
