import { describeTransport, type PrinterEntry, roleLabel, transportSupportsRawBytes } from '@brivel/printing';
import { Button, Card, LinkButton, makeStyles, Row, space, Stack, SwitchRow, Text } from '@brivel/ui';
import { Hint } from './form-layout';
import { OptionGroup } from './option-group';
import type { PrintersFlow, PrintersSectionProps } from './printers-flow';

export function RoledPrintersSection({ flow, state: { roledPrinters } }: PrintersSectionProps) {
  return (
    <Card title="Stations & roles (multi-printer)">
      <Hint>
        Assign each printer a role: receipts print to Receipt / Receipt + Kitchen printers, and kitchen tickets print to
        Kitchen / Receipt + Kitchen printers. While this list is empty the app uses the single-printer settings below.
      </Hint>
      {roledPrinters.length === 0 && (
        <Text>{'No roled printers yet. Configure a receipt printer below, then tap "Import current printers".'}</Text>
      )}
      {roledPrinters.map((entry) => (
        <RoledPrinter key={entry.id} entry={entry} flow={flow} />
      ))}
      <Button
        variant="secondary"
        label="Import current printers into roled list"
        onPress={() => void flow.handleImportCurrentPrinters()}
      />
    </Card>
  );
}

const ROLES = ['receipt', 'kitchen', 'both'] as const;

function RoledPrinter({ entry, flow }: { readonly entry: PrinterEntry; readonly flow: PrintersFlow }) {
  const { id, label, role, transport, openDrawer = false } = entry;
  const takesBytes = transportSupportsRawBytes(transport);
  return (
    <Stack role="group" aria-label={label} gap="md" style={useStyles().entry}>
      <Row>
        <Stack grow gap="none">
          <Text variant="strong">{label}</Text>
          <Hint>{`${describeTransport(transport)} · ${roleLabel(role)}`}</Hint>
        </Stack>
        <LinkButton label="Remove" tone="danger" onPress={() => void flow.handleRemoveRoledPrinter(id)} />
      </Row>
      <OptionGroup
        label="Role"
        columns={3}
        options={ROLES.map((value) => ({
          value,
          label: roleLabel(value),
          disabled: !takesBytes && value !== 'receipt',
        }))}
        value={role}
        onChange={(chosen) => void flow.handleSetRoledRole(id, chosen)}
      />
      {role !== 'kitchen' && takesBytes && (
        <SwitchRow
          label="Open cash drawer on this printer"
          checked={openDrawer}
          onChange={(on) => void flow.handleToggleRoledDrawer(id, on)}
        />
      )}
    </Stack>
  );
}

const useStyles = makeStyles((theme) => ({
  entry: { padding: space.md, borderWidth: 1, borderColor: theme.border, borderRadius: theme.radiusLg },
}));
