/*
 * Renders the small pieces of the printer diagnostics: a labelled fact, and an item with a title
 * and lines of detail. The service, USB and package items only choose their texts and leave the
 * drawing, and the dropping of absent lines, to one shared item.
 */
import type { NativePrinterDiagnostics, UsbDevice } from '@brivel/device';
import { makeStyles, space, Stack, Text } from '@brivel/ui';
import { View } from 'react-native';

/**
 * Takes the type of one entry out of a list that may be absent, so the items follow the device
 * package’s own types.
 */
type EntryOf<List extends 'printServices' | 'packages'> = NonNullable<NativePrinterDiagnostics[List]>[number];

/**
 * Only null and undefined read “none”: a count of 0 shows as 0, and an empty string stays blank
 * unless the caller turns it into undefined.
 */
export function Fact({ label, value }: { readonly label: string; readonly value?: string | number }) {
  return (
    <Stack gap="none">
      <Text variant="eyebrow" tone="muted" style={useStyles().label}>
        {label}
      </Text>
      <Text selectable>{value ?? 'none'}</Text>
    </Stack>
  );
}

/**
 * Undefined and empty lines are dropped, so callers can pass optional texts as they are. The place
 * is enough as a key, because the lines hold no state.
 */
function Item({ title, lines }: { readonly title?: string; readonly lines: readonly (string | undefined)[] }) {
  return (
    <View style={useStyles().item}>
      <Text selectable variant="strong">
        {title}
      </Text>
      {lines.filter(Boolean).map((line, place) => (
        <Text key={place} selectable variant="caption" tone="muted">
          {line}
        </Text>
      ))}
    </View>
  );
}

export function ServiceItem({ label, name, packageName, action }: EntryOf<'printServices'>) {
  return <Item title={label || name} lines={[packageName, name, action && `action ${action}`]} />;
}

/**
 * A flag that was not reported must not read as “no”, so null and undefined have an answer of
 * their own.
 */
function yesOrNo(flag: boolean | undefined): string {
  if (flag == null) return 'unknown';
  return flag ? 'yes' : 'no';
}

/**
 * Vendor 1 and product 2 with no flags give “VID 1 / PID 2”, “bulk OUT: unknown” and “permission:
 * unknown”.
 */
export function UsbItem({ label, deviceName, vendorId, productId, hasBulkOut, hasPermission }: UsbDevice) {
  const lines = [
    `VID ${vendorId} / PID ${productId}`,
    `bulk OUT: ${yesOrNo(hasBulkOut)}`,
    `permission: ${yesOrNo(hasPermission)}`,
    deviceName,
  ];
  return <Item title={label || deviceName} lines={lines} />;
}

export function PackageItem({ label, packageName, versionName }: EntryOf<'packages'>) {
  return <Item title={label || packageName} lines={[packageName, versionName && `version ${versionName}`]} />;
}

const useStyles = makeStyles((theme) => ({
  label: { textTransform: 'uppercase' },
  item: { padding: space.md, borderRadius: theme.radiusLg, backgroundColor: theme.surfaceAlt },
}));
