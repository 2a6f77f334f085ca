import { BusyState, Button, Notice, Screen } from '@brivel/ui';
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef } from 'react';
import { View, type LayoutChangeEvent, type ScrollView } from 'react-native';
import { ABOVE_TAB_BAR, type ScreenProps, type SettingsRoutes, useAppNavigation, useRunningFlow } from '../../common';
import { DevicePickerModal } from '../device-picker-modal';
import { PrintTemplateModeCard } from '../template-mode/print-template-mode-card';
import { usbConfigOf } from './connection-fields';
import { Hint } from './form-layout';
import { LabelSections } from './label-sections';
import { createPrintersFlow, type PrintersSectionProps } from './printers-flow';
import { QueuePanel } from './queue-panel';
import { ReceiptSection } from './receipt-section';
import { RoledPrintersSection } from './roled-printers-section';

/** Gives what the section needs to be in sight when the screen opens for it. */
function useOpenedAtReceipt(params: SettingsRoutes['Printers']) {
  const scroller = useRef<ScrollView>(null);
  const top = useRef<number | null>(null);
  const show = useCallback(() => {
    if (params?.section === 'receipt' && top.current !== null) {
      scroller.current?.scrollTo({ y: top.current, animated: false });
    }
  }, [params]);
  // Each link here brings its own parameters, also to a screen that is open already.
  useEffect(show, [show]);
  function placeReceipt({ nativeEvent }: LayoutChangeEvent): void {
    const isFirst = top.current === null;
    top.current = nativeEvent.layout.y;
    if (isFirst) show();
  }
  return { scroller, placeReceipt };
}

export function PrintersScreen({ route }: ScreenProps<SettingsRoutes, 'Printers'>) {
  const navigation = useAppNavigation<SettingsRoutes>();
  const { scroller, placeReceipt } = useOpenedAtReceipt(route.params);
  const [flow, state] = useRunningFlow(createPrintersFlow);
  // Other pages change these settings too.
  useFocusEffect(useCallback(() => void flow.load(), [flow]));

  return (
    <Screen title="Printers" edges={ABOVE_TAB_BAR} scroller={scroller} onBack={() => navigation.goBack()}>
      {state.loading && <BusyState />}
      {!state.loading && state.loadError && (
        <>
          <Notice kind="error" title="Could not load printer settings" message={state.loadError} />
          <Button variant="secondary" label="Retry" onPress={() => void flow.load()} />
        </>
      )}
      {!state.loading && state.filled && (
        <>
          <Hint>
            Brivel-validated network setup is available for Star mC-Print3 receipts, Star SP742 kitchen tickets, and
            Zebra ZD421 labels. All use the printer IP address and automatic port 9100.
          </Hint>
          <PrintTemplateModeCard />
          <Button
            variant="secondary"
            icon="pulse"
            label="Run built-in printer diagnostics"
            onPress={() => navigation.navigate('PrinterDiagnostics')}
          />
          <QueuePanel flow={flow} state={state} />
          <RoledPrintersSection flow={flow} state={state} />
          <View onLayout={placeReceipt}>
            <ReceiptSection flow={flow} state={state} />
          </View>
          <LabelSections flow={flow} state={state} />
        </>
      )}
      <DevicePicker flow={flow} state={state} />
    </Screen>
  );
}

function DevicePicker({ flow, state }: PrintersSectionProps) {
  const fields = state[state.pickerTarget];
  return (
    <DevicePickerModal
      visible={state.pickerVisible}
      title={state.pickerTarget === 'receipt' ? 'Select Receipt Printer' : 'Select Zebra Label Printer'}
      usbDevices={state.usbDevices}
      bluetoothDevices={state.bluetoothDevices}
      loading={state.discovering}
      selectedUsb={usbConfigOf(fields)}
      selectedBluetoothAddress={fields.bluetooth}
      onRefresh={() => void flow.refreshDevices()}
      onSelect={(selection) => void flow.handleDeviceSelection(selection)}
      onClose={flow.closeDevicePicker}
    />
  );
}
