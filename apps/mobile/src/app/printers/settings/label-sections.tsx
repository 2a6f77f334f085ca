/*
 * Renders the label part of the printer settings: size, preprinted stock, the label printer and,
 * for a cannabis business, a compliance sample. The components keep no form state themselves: what
 * they show comes from state, and presses and typing go to the flow. Brand and connection decide
 * which guide, options and inputs appear. Typed edits stay in the flow's state until a save button
 * is pressed, so the printer can be tested over TCP before it is stored.
 */
import { isCannabisBusiness } from '@brivel/sale-rules';
import { Button, Card, Chip, Divider, Row, Segmented, SwitchRow, TextField, useLayout } from '@brivel/ui';
import { PreprintedLabelStockSettings } from '../preprinted-label-stock-settings';
import { BluetoothField, IpField, UsbFields } from './address-inputs';
import { standingCheckOf } from './connection-check';
import { Hint, Pair } from './form-layout';
import { LABEL_CONNECTIONS, type LabelFields } from './label-fields';
import { NetworkPrinterGuide } from './network-printer-guide';
import { OptionGroup } from './option-group';
import { PrinterStatusRow } from './printer-status-row';
import type { PrintersSectionProps } from './printers-flow';

/**
 * The first entry stands for having no size of its own on this device. The literal types kept by
 * "as const" are what let a size go to chooseLabelSize without a cast.
 */
const SIZES = [
  ['', 'Default (tenant label size)'],
  ['2x1', '2 x 1'],
  ['2x3', '2 x 3'],
  ['2.25x4', '2.25 x 4'],
  ['2.5x4', '2.5 x 4'],
] as const;

/**
 * The values have to be LabelBrand members, because they go unchanged to chooseBrand. The model
 * names in the labels match LABEL_MODELS, which supplies the model that is stored.
 */
const BRANDS = [
  { value: 'Zebra', label: 'Zebra ZD421' },
  { value: 'GoDEX', label: 'GoDEX DT2x' },
] as const;

/**
 * Looked up by connection value when the options are built, so a connection added to
 * LABEL_CONNECTIONS needs a name here as well.
 */
const CONNECTION_NAMES = { ip: 'TCP/Cloud', usb: 'USB', bluetooth: 'BLUETOOTH', zebra_sdk: 'iOS SDK' } as const;

/**
 * The handlers that return promises are called with void because nothing here waits for them: they
 * report their outcome through dialogs or through state. The stock setting has a saving flag and a
 * save handler apart from the printer's, so storing one does not store the other.
 */
export function LabelSections({ flow, state }: PrintersSectionProps) {
  return (
    <>
      <Card title="Label size">
        <Row wrap role="radiogroup" aria-label="Label size">
          {SIZES.map(([size, text]) => (
            <Chip
              key={size}
              label={text}
              selected={size === state.labelSize}
              onPress={() => flow.chooseLabelSize(size)}
            />
          ))}
        </Row>
      </Card>
      <PreprintedLabelStockSettings
        profile={state.stockProfile}
        saving={state.savingStock}
        onChange={flow.editStockProfile}
        onSave={() => void flow.handleSaveStockProfile()}
      />
      <LabelPrinter flow={flow} state={state} />
      {isCannabisBusiness(state.businessType) && (
        <Card title="Cannabis compliance sample">
          <Button
            variant="secondary"
            icon="leaf"
            label="Print sample compliance label"
            onPress={() => void flow.handleCannabisSample()}
          />
        </Card>
      )}
    </>
  );
}

/**
 * The IP input stays visible for every connection, since the TCP test uses the typed address
 * whichever connection is chosen. The Bluetooth input stays too, while USB ids appear just for
 * "usb" and the cloud fields just for Zebra. Hiding an input does not clear its text, which is
 * still in the label fields when the printer is saved.
 */
function LabelPrinter({ flow, state }: PrintersSectionProps) {
  const { isTablet } = useLayout();
  const { label, saving } = state;
  const { brand, connection } = label;
  // Taken off the flow and called on its own, which works because the handler closes over the
  // store and does not use "this".
  const { editLabel: edit } = flow;
  // The state names which printer is being checked, so a check of the receipt printer does not
  // make this card look busy.
  const isChecking = state.checking === 'label';
  // Zebra gives four options and GoDEX two. On a tablet the column count equals the number of
  // options, which puts them in one row; on a phone there are two columns, so Zebra's options fill
  // two rows.
  const connections = LABEL_CONNECTIONS[brand].map((value) => ({ value, label: CONNECTION_NAMES[value] }));

  return (
    <Card title="ZPL-compatible label printer">
      <Segmented kind="radios" aria-label="Brand" options={BRANDS} value={brand} onChange={flow.chooseBrand} />
      <PrinterStatusRow label="Label status" result={standingCheckOf(state, 'label')} busy={isChecking} />
      <OptionGroup
        label="Connection"
        columns={isTablet ? connections.length : 2}
        options={connections}
        value={connection}
        onChange={(chosen) => edit({ connection: chosen })}
      />
      {connection === 'ip' && brand === 'Zebra' && <NetworkPrinterGuide kind="zebra" />}
      {connection === 'ip' && brand === 'GoDEX' && (
        <Hint>
          Connect the GoDEX printer to the same network and use its IP on raw port 9100. Brivel sends GZPL-compatible
          ZPL. DT2x supports 2.25 × 4 stock, but its maximum media width is 2.36 inches; 2.5 × 4 stock requires a wider
          model.
        </Hint>
      )}
      <Button
        variant="secondary"
        label="Select USB or Bluetooth label printer"
        onPress={() => void flow.openDevicePicker('label')}
      />
      <TextField
        label="Display name"
        placeholder={`${brand} labels`}
        value={label.name}
        onChangeText={(name) => edit({ name })}
      />
      <IpField label="Label printer IP address" placeholder="192.168.1.50" fields={label} onEdit={edit} />
      {connection === 'usb' && <UsbFields brand={brand} fields={label} onEdit={edit} />}
      <BluetoothField
        label="Bluetooth address or MFi serial"
        placeholder="Android MAC / iOS SDK address"
        fields={label}
        onEdit={edit}
      />
      {brand === 'Zebra' && <CloudFields fields={label} onEdit={edit} />}

      <Divider />
      <SwitchRow label="Connected" checked={label.connected} onChange={(connected) => edit({ connected })} />
      <Pair>
        <Button
          label={saving ? 'Saving...' : 'Save label configuration'}
          disabled={saving}
          onPress={() => void flow.handleSave()}
        />
        <Button
          variant="secondary"
          label={isChecking ? 'Checking...' : 'Check label connection'}
          onPress={() => void flow.probeCurrentPrinter('label')}
        />
        <Button
          variant="secondary"
          icon="label"
          label="Test label over TCP"
          onPress={() => void flow.handleTestTcp()}
        />
        <Button
          variant="secondary"
          icon="label"
          label="Test label full pipeline"
          onPress={() => void flow.handleTestService()}
        />
      </Pair>
    </Card>
  );
}

/**
 * Edits are typed on LabelFields rather than ConnectionFields because the cloud key, tenant and
 * serials exist only there.
 */
interface CloudFieldsProps {
  readonly fields: LabelFields;
  readonly onEdit: (change: Partial<LabelFields>) => void;
}

/**
 * The serials are kept as raw text while someone types. Splitting happens in buildPrimaryPrinter,
 * which drops blank pieces; doing that on each keystroke would remove the comma just typed after
 * "A1" before a second serial could follow.
 */
function CloudFields({ fields, onEdit }: CloudFieldsProps) {
  return (
    <>
      {/* Not a password field, whose button would show the saved key to whoever stands at the register. */}
      <TextField
        label="Zebra Cloud API key"
        icon="key"
        secureTextEntry
        autoCapitalize="none"
        autoComplete="off"
        autoCorrect={false}
        value={fields.cloudKey}
        onChangeText={(cloudKey) => onEdit({ cloudKey })}
      />
      <Pair>
        <TextField
          label="Zebra Cloud tenant"
          autoCapitalize="none"
          value={fields.cloudTenant}
          onChangeText={(cloudTenant) => onEdit({ cloudTenant })}
        />
        <TextField
          label="Zebra serial number"
          autoCapitalize="characters"
          value={fields.cloudSerials}
          onChangeText={(cloudSerials) => onEdit({ cloudSerials })}
        />
      </Pair>
    </>
  );
}
