/*
 * Supplies small parts for a printer settings form: text and grid wrappers, a single-choice button
 * group, and inputs for IP, Bluetooth and USB addresses. None of them keeps state. The address
 * inputs show the text in the given fields and hand an edit back as a change holding one field, so
 * the owner has to merge it into the rest and render again.
 */
import { Grid, OptionButton, Stack, Text, TextField, useLayout } from '@brivel/ui';
import type { ReactNode } from 'react';
import type { ConnectionFields } from './connection-fields';

export function Hint({ children }: { readonly children: ReactNode }) {
  return (
    <Text variant="caption" tone="muted">
      {children}
    </Text>
  );
}

/** Side by side on a tablet, one below the other on a phone. */
export function Pair({ children }: { readonly children: ReactNode }) {
  return <Grid columns={useLayout().isTablet ? 2 : 1}>{children}</Grid>;
}

interface OptionGroupProps<Value> {
  readonly label: string;
  readonly options: readonly { readonly value: Value; readonly label: string; readonly disabled?: boolean }[];
  readonly value: Value;
  readonly columns: number;
  readonly onChange: (value: Value) => void;
}

/** One of a few, where the words are too long for a row of segments on a phone. */
export function OptionGroup<Value extends string>({
  label,
  options,
  value,
  columns,
  onChange,
}: OptionGroupProps<Value>) {
  // The value is split off before the remaining option properties are spread, so label and
  // disabled reach the button and value serves as key and comparison. Option values must therefore
  // be distinct, and a value that matches no option leaves the group without a selection.
  return (
    <Grid role="group" aria-label={label} columns={columns} gap="sm">
      {options.map(({ value: option, ...button }) => (
        <OptionButton key={option} {...button} selected={option === value} onPress={() => onChange(option)} />
      ))}
    </Grid>
  );
}

export function Labelled({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <Stack gap="sm">
      <Text variant="label">{label}</Text>
      {children}
    </Stack>
  );
}

interface ConnectionFieldProps {
  readonly fields: ConnectionFields;
  readonly onEdit: (change: Partial<ConnectionFields>) => void;
}

interface AddressFieldProps extends ConnectionFieldProps {
  readonly label: string;
  readonly placeholder: string;
}

/**
 * The label and placeholder travel through the rest properties. Text is passed on as typed, spaces
 * included, so code that uses the address has to trim it.
 */
export function IpField({ fields, onEdit, ...words }: AddressFieldProps) {
  return (
    <TextField
      {...words}
      icon="network"
      hint="Brivel automatically uses network port 9100."
      autoCapitalize="none"
      autoCorrect={false}
      value={fields.ip}
      onChangeText={(ip) => onEdit({ ip })}
    />
  );
}

export function BluetoothField({ fields, onEdit, ...words }: AddressFieldProps) {
  return (
    <TextField
      {...words}
      icon="bluetooth"
      autoCapitalize="characters"
      autoCorrect={false}
      value={fields.bluetooth}
      onChangeText={(bluetooth) => onEdit({ bluetooth })}
    />
  );
}

export function UsbFields({ fields, onEdit, brand }: ConnectionFieldProps & { readonly brand?: string }) {
  // The space belongs to the prefix, so "Zebra" gives "Zebra USB vendor ID (decimal)" and a
  // missing brand gives no leading space.
  const prefix = brand ? `${brand} ` : '';
  return (
    <Pair>
      <TextField
        label={`${prefix}USB vendor ID (decimal)`}
        inputMode="numeric"
        value={fields.usbVendor}
        onChangeText={(usbVendor) => onEdit({ usbVendor })}
      />
      <TextField
        label={`${prefix}USB product ID (decimal)`}
        inputMode="numeric"
        value={fields.usbProduct}
        onChangeText={(usbProduct) => onEdit({ usbProduct })}
      />
    </Pair>
  );
}
