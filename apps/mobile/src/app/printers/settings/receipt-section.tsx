import type { ReceiptNetworkModel } from '@brivel/printing';
import { Button, Card, Divider, Notice, SwitchRow } from '@brivel/ui';
import { BluetoothField, IpField, UsbFields } from './address-inputs';
import { standingCheckOf } from './connection-check';
import { Hint, Labelled, Pair } from './form-layout';
import { NetworkPrinterGuide } from './network-printer-guide';
import { OptionGroup } from './option-group';
import { PrinterStatusRow } from './printer-status-row';
import type { PrintersSectionProps } from './printers-flow';
import { isReceiptSaved } from './printers-state';

const MODEL_LABEL = 'Receipt printer command language / model';
const MODELS = [
  { value: 'mC-Print3', label: 'Star mC-Print3 receipt' },
  { value: 'SP742', label: 'Star SP742 kitchen' },
  { value: 'ION-PT2', label: 'POS-X ION PT2' },
  { value: 'generic', label: 'Other ESC/POS' },
] as const;

const MODEL_HINTS: Partial<Record<ReceiptNetworkModel, string>> = {
  'ION-PT2':
    'POS-X ION PT2 uses ESC/POS and 80 mm paper. Use its Ethernet IP on port 9100, or select its USB device; connect the drawer to the printer drawer port.',
  generic:
    'For Epson and compatible ESC/POS receipt printers. Use the saved USB, Bluetooth, or network connection; connect the drawer to the printer drawer port.',
};

function builtInText(isAvailable: boolean | null): string {
  if (isAvailable === null) return 'Not checked yet.';
  return isAvailable ? 'Built-in printer service detected.' : 'No compatible built-in service detected.';
}

export function ReceiptSection({ flow, state }: PrintersSectionProps) {
  const { receipt, builtInAvailable, saving } = state;
  const { editReceipt: edit } = flow;
  const isChecking = state.checking === 'receipt';
  const modelHint = MODEL_HINTS[receipt.model];
  const openPicker = () => void flow.openDevicePicker('receipt');

  return (
    <Card title="Validated Star receipt / kitchen printer">
      <PrinterStatusRow label="Receipt status" result={standingCheckOf(state, 'receipt')} busy={isChecking} />
      <SwitchRow
        label="Use built-in thermal printer"
        description={builtInText(builtInAvailable)}
        checked={receipt.useBuiltIn}
        disabled={builtInAvailable === false}
        onChange={(useBuiltIn) => edit({ useBuiltIn })}
      />
      <Button
        variant="secondary"
        label="Test built-in printer"
        onPress={() => void flow.probeCurrentPrinter('receipt', { kind: 'builtIn', provider: 'woyou' })}
      />

      <Divider />
      <Labelled label={MODEL_LABEL}>
        <OptionGroup
          label={MODEL_LABEL}
          columns={2}
          options={MODELS}
          value={receipt.model}
          onChange={(model) => edit({ model })}
        />
      </Labelled>
      {modelHint ? <Hint>{modelHint}</Hint> : <NetworkPrinterGuide kind="star" starModel={receipt.model} />}
      <IpField label="Receipt printer IP address" placeholder="192.168.1.100" fields={receipt} onEdit={edit} />
      <UsbFields fields={receipt} onEdit={edit} />
      <Button variant="secondary" label="Select USB or Bluetooth receipt printer" onPress={openPicker} />
      <BluetoothField label="Bluetooth MAC address" placeholder="00:11:22:33:44:55" fields={receipt} onEdit={edit} />
      <Button variant="quiet" icon="sync" label="Refresh receipt printer picker" onPress={openPicker} />

      <Divider />
      <SwitchRow
        label="Auto-print receipt after cash sale"
        checked={receipt.autoPrint}
        onChange={(autoPrint) => edit({ autoPrint })}
      />
      <SwitchRow
        label="Open cash drawer on cash sale"
        checked={receipt.drawerOnCash}
        onChange={(drawerOnCash) => edit({ drawerOnCash })}
      />
      <Pair>
        <Button
          label={saving ? 'Saving...' : 'Save receipt settings'}
          disabled={saving}
          onPress={() => void flow.handleSaveReceiptSettings()}
        />
        <Button
          variant="secondary"
          label={isChecking ? 'Checking...' : 'Check receipt connection'}
          onPress={() => void flow.probeCurrentPrinter('receipt')}
        />
      </Pair>
      {/* Below the button, which would otherwise move under the finger. */}
      {!isReceiptSaved(state) && <Notice message="Not saved yet. Sales still print with the saved settings." />}

      <Divider />
      <SwitchRow
        label="Open cash drawer with test receipt"
        description="Sends the drawer kick through the same receipt-printer connection."
        checked={receipt.drawerOnTest}
        onChange={(drawerOnTest) => edit({ drawerOnTest })}
      />
      <Button
        icon="printer"
        label="Print test receipt"
        busy={state.testingReceipt}
        onPress={() => void flow.handleTestReceiptPrint()}
      />
      <Hint>Uses saved drawer-printer settings. A successful send does not confirm the drawer physically opened.</Hint>
      <Button
        variant="secondary"
        icon="drawer"
        label={state.testingDrawer ? 'Sending drawer command…' : 'Test Open Cash Drawer'}
        disabled={state.testingDrawer}
        onPress={() => void flow.handleTestCashDrawer()}
      />
    </Card>
  );
}
