/*
 * Shows a sheet in which the user picks a USB or Bluetooth printer out of lists that the caller
 * has already fetched. While the caller is loading, a busy view takes the place of the lists.
 * Otherwise USB devices that cannot print are filtered out, the rest become rows marked against
 * the saved choice, and a press hands the device back with its kind. Nothing is kept between
 * renders, so the marks follow the props alone.
 */
import {
  bluetoothDeviceKey,
  formatBluetoothPrinterDetail,
  formatBluetoothPrinterName,
  formatUsbPrinterDetail,
  formatUsbPrinterName,
  type NativeBluetoothDevice,
  type NativeUsbDevice,
  printableUsbDevices,
  type PrinterDeviceSelection,
  usbDeviceKey,
  type UsbPrinterConfig,
} from '@brivel/printing';
import { Badge, BusyState, Button, EmptyState, ListRow, ListSection, Sheet, Stack, Text } from '@brivel/ui';
import type { ReactElement } from 'react';

export interface DevicePickerModalProps {
  readonly visible: boolean;
  readonly title: string;
  readonly usbDevices: readonly NativeUsbDevice[];
  readonly bluetoothDevices: readonly NativeBluetoothDevice[];
  readonly loading: boolean;
  /**
   * The saved choice may be absent, null, or a device that is not in the list; in each case no row
   * is marked.
   */
  readonly selectedUsb?: UsbPrinterConfig | null;
  readonly selectedBluetoothAddress?: string | null;
  readonly onRefresh: () => void;
  readonly onSelect: (selection: PrinterDeviceSelection) => void;
  readonly onClose: () => void;
}

/** It only shows and reports: finding devices, storing the choice and closing are the caller's. */
export function DevicePickerModal(props: DevicePickerModalProps) {
  // The lists are built only while nothing is loading, so no row of an old list can be pressed
  // during a refresh.
  const { visible, title, loading, onRefresh, onClose } = props;
  return (
    <Sheet
      visible={visible}
      title={title}
      subtitle="Select a USB device or paired Bluetooth printer."
      closeLabel="Close picker"
      onClose={onClose}
    >
      <Button
        variant="secondary"
        icon="sync"
        label={loading ? 'Refreshing...' : 'Refresh devices'}
        disabled={loading}
        onPress={onRefresh}
      />
      {loading ? <BusyState /> : <Devices {...props} />}
    </Sheet>
  );
}

/**
 * Being selected comes before being usable: a saved USB printer without permission reads
 * “Selected”, not “Needs permission”. An undefined flag counts as not usable, so a Bluetooth
 * device that does not report its bond reads “Unpaired”.
 */
function pill(selected: boolean, isUsable: boolean | undefined, usable: string, unusable: string) {
  if (selected) return <Badge label="Selected" tone="primary" icon="check" />;
  return isUsable ? <Badge label={usable} tone="success" /> : <Badge label={unusable} tone="warning" />;
}

function Devices(props: DevicePickerModalProps) {
  const { bluetoothDevices, selectedUsb, selectedBluetoothAddress, onSelect } = props;
  // Filtered before the count below, so a list that holds only a keyboard gives the empty state
  // and not a section without rows.
  const usbDevices = printableUsbDevices(props.usbDevices);
  if (usbDevices.length + bluetoothDevices.length === 0) {
    return <EmptyState icon="printer" title="No printable USB devices or paired Bluetooth printers found." />;
  }
  const usbKey = selectedUsb && usbDeviceKey(selectedUsb);
  // The saved address goes through the same key function as the rows, so a difference in typing
  // does not matter: “aa:bb ” still marks the row of AA:BB. Without a saved address the value
  // stays empty and matches no row.
  const bluetoothKey = selectedBluetoothAddress && bluetoothDeviceKey({ address: selectedBluetoothAddress });

  // Two printers of one model have the same ids, so a row's key needs its place too.
  const usbRows = usbDevices.map((device, place) => {
    // Compared by key and not by object, since the saved choice is a config and the row a device
    // found just now.
    const selected = usbDeviceKey(device) === usbKey;
    return (
      <ListRow
        key={`usb:${usbDeviceKey(device)}:${place}`}
        icon="usb"
        label={formatUsbPrinterName(device)}
        description={formatUsbPrinterDetail(device)}
        selected={selected}
        trailing={pill(selected, device.hasPermission, 'Ready', 'Needs permission')}
        onPress={() => onSelect({ kind: 'usb', device })}
      />
    );
  });
  // A Bluetooth key is made from the address, which tells two printers of one model apart, so
  // these rows need no place in their key.
  const bluetoothRows = bluetoothDevices.map((device) => {
    const selected = bluetoothDeviceKey(device) === bluetoothKey;
    return (
      <ListRow
        key={`bt:${bluetoothDeviceKey(device)}`}
        icon="bluetooth"
        label={formatBluetoothPrinterName(device)}
        description={formatBluetoothPrinterDetail(device)}
        selected={selected}
        trailing={pill(selected, device.bonded, 'Paired', 'Unpaired')}
        onPress={() => onSelect({ kind: 'bluetooth', device })}
      />
    );
  });

  // One device of either kind is enough to show both sections, so the hint for the other kind
  // stays in sight.
  return (
    <>
      <Section
        title="USB printers"
        detail="Plug in the printer, then select the row. Android may ask for USB permission."
        rows={usbRows}
      />
      <Section
        title="Paired Bluetooth printers"
        detail="Pair the Star or Zebra in Android Settings first, then come back here."
        rows={bluetoothRows}
      />
    </>
  );
}

interface SectionProps {
  readonly title: string;
  readonly detail: string;
  readonly rows: readonly ReactElement[];
}

/**
 * Without rows the list is left out, but the title and the hint remain to say how to get a printer
 * listed.
 */
function Section({ title, detail, rows }: SectionProps) {
  return (
    <Stack gap="sm">
      <Stack gap="none">
        <Text role="heading" aria-level={3} variant="subheading">
          {title}
        </Text>
        <Text variant="caption" tone="muted">
          {detail}
        </Text>
      </Stack>
      {rows.length > 0 && <ListSection>{rows}</ListSection>}
    </Stack>
  );
}
