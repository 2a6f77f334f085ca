import type { BarcodeScan } from '@brivel/peripherals';
import { BarcodeScannerView } from '@brivel/peripherals/views';
import { Button, Card, Notice, Row, Stack, Text } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useState } from 'react';
import { View } from 'react-native';
import { useFlow } from '../../common';
import { cleanScan } from './clean-scan';
import { ScanField } from './scan-field';
import { ScanResult } from './scan-result';
import { createWedgeTest, wedgeTiming } from './wedge-test';

const CAMERA_FRAME = { height: 280, overflow: 'hidden', borderRadius: 12 } as const;

export function CameraTest() {
  const isFocused = useIsFocused();
  const [isOn, setOn] = useState(false);
  const [scan, setScan] = useState<BarcodeScan | null>(null);
  const [error, setError] = useState<string | null>(null);

  function show(seen: BarcodeScan | null): void {
    setScan(seen);
    setError(null);
    if (seen) setOn(false);
  }

  return (
    <Card title="Native camera scanner">
      <Text tone="muted">
        Use the device camera as the mobile-native scanner adapter for barcodes and QR codes. This is the replacement
        for browser WebHID pairing on phones and tablets.
      </Text>
      {isOn && (
        <View style={CAMERA_FRAME}>
          <BarcodeScannerView active={isFocused} onScan={show} onError={setError} />
        </View>
      )}
      <Row wrap>
        <Button
          variant="secondary"
          icon="camera"
          label={isOn ? 'Stop camera' : 'Start camera test'}
          onPress={() => setOn(!isOn)}
        />
        <Button variant="quiet" label="Clear" onPress={() => show(null)} />
      </Row>
      <Stack gap="xs">
        <ScanResult label="Last camera scan" value={cleanScan(scan?.barcode ?? '') || 'None'} />
        <ScanResult label="Format" value={scan?.format ?? 'Unknown'} />
      </Stack>
      <Notice kind="error" message={error} />
    </Card>
  );
}

export function ManualTest() {
  const [text, setText] = useState('');
  const [lastScan, setLastScan] = useState('');

  function record(): void {
    setLastScan(cleanScan(text));
    setText('');
  }

  return (
    <Card title="Manual scan test">
      <Text tone="muted">Paste or type a barcode/SKU to confirm Brivel normalization.</Text>
      <ScanField
        label="Manual scan"
        placeholder="Scan or enter barcode"
        value={text}
        onChangeText={setText}
        onSubmit={record}
      />
      <Row>
        <Button variant="secondary" label="Record scan" onPress={record} />
      </Row>
      <ScanResult label="Last manual scan" value={lastScan || 'None'} />
    </Card>
  );
}

export function WedgeTest() {
  const [wedge, state] = useFlow(createWedgeTest);
  return (
    <Card title="Keyboard wedge diagnostic">
      <Text tone="muted">
        Pair a Bluetooth or USB scanner as a keyboard—including the Newland HR2081—focus this field, and scan. Most
        scanners send Enter at the end; use Commit if yours does not.
      </Text>
      <ScanField
        label="Wedge scan"
        placeholder="Focus here, then scan"
        value={state.buffer}
        onChangeText={wedge.type}
        onSubmit={wedge.commit}
      />
      <Row>
        <Button variant="secondary" label="Commit" onPress={wedge.commit} />
        <Button variant="quiet" label="Reset" onPress={wedge.reset} />
      </Row>
      <Stack gap="xs">
        <ScanResult label="Buffer" value={state.buffer || 'Empty'} />
        <ScanResult label="Timing" value={wedgeTiming(state)} />
        <ScanResult label="Last wedge scan" value={state.lastScan || 'None'} />
      </Stack>
    </Card>
  );
}
