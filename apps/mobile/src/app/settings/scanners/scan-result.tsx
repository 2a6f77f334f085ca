import { Text } from '@brivel/ui';

export function ScanResult({ label, value }: { readonly label: string; readonly value: string }) {
  return (
    <Text tone="muted">
      {`${label}: `}
      <Text variant="strong" tone="default" tabular>
        {value}
      </Text>
    </Text>
  );
}
