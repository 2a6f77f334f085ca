import { TextField } from '@brivel/ui';
import type { ConnectionFields } from './connection-fields';
import { Pair } from './form-layout';

interface ConnectionFieldProps {
  readonly fields: ConnectionFields;
  readonly onEdit: (change: Partial<ConnectionFields>) => void;
}

interface AddressFieldProps extends ConnectionFieldProps {
  readonly label: string;
  readonly placeholder: string;
}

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
