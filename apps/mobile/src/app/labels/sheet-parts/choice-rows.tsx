import type { LabelSize } from '@brivel/printing';
import { POS_POLICY_COPY } from '@brivel/sale-rules';
import { ChoiceGroup, Icon, OptionButton, Row, Stack, Text, useLayout, type Choice } from '@brivel/ui';
import type { LabelFormat, Orientation, TextSize } from './label-choices';

interface ChoiceProps<Value> {
  readonly value: Value;
  readonly onChange: (value: Value) => void;
  readonly disabled: boolean;
}

interface Option<Value> {
  readonly value: Value;
  readonly label: string;
  readonly detail?: string;
  readonly 'aria-label'?: string;
}

interface OptionRowProps<Value> extends ChoiceProps<Value> {
  readonly title?: string;
  readonly options: readonly Option<Value>[];
}

export function OptionRow<Value extends string | number>({ title, options, ...choice }: OptionRowProps<Value>) {
  return (
    <Stack gap="sm" role="group" aria-label={title}>
      {title ? <Text variant="label">{title}</Text> : null}
      <Row>
        {options.map(({ value, ...words }) => (
          <OptionButton
            key={value}
            {...words}
            selected={value === choice.value}
            disabled={choice.disabled}
            onPress={() => choice.onChange(value)}
          />
        ))}
      </Row>
    </Stack>
  );
}

const SIZES: readonly Option<LabelSize>[] = [
  { value: '2x1', label: '2" x 1"' },
  { value: '2x3', label: '2" x 3"' },
  { value: '2.25x4', label: '2.25" x 4"' },
  { value: '2.5x4', label: '2.5" x 4"' },
];

const ORIENTATIONS: readonly Option<Orientation>[] = [
  { value: 'landscape', label: 'Landscape' },
  { value: 'portrait', label: 'Portrait' },
];

const textSize = (value: TextSize, label: string) => ({ value, label, 'aria-label': `Text size: ${value}` });
const TEXT_SIZES = [
  textSize('small', 'Small'),
  textSize('normal', 'Normal'),
  textSize('large', 'Large'),
  textSize('xlarge', 'Extra large'),
];

const FORMATS: readonly Choice<LabelFormat>[] = [
  { value: 'normal', label: 'Compliance label', description: 'Product details, warnings and barcode' },
  { value: 'barcode', label: 'Barcode label', description: 'Compact label for scanning' },
];

export function SizeChoice(props: ChoiceProps<LabelSize>) {
  return <OptionRow title={POS_POLICY_COPY.labelSize} options={SIZES} {...props} />;
}

export function OrientationChoice(props: ChoiceProps<Orientation>) {
  return <OptionRow title="Orientation" options={ORIENTATIONS} {...props} />;
}

export function TextSizeChoice(props: ChoiceProps<TextSize>) {
  return <OptionRow title="Text size" options={TEXT_SIZES} {...props} />;
}

export function FormatChoice(props: ChoiceProps<LabelFormat>) {
  const { isTablet } = useLayout();
  return (
    <Stack gap="sm">
      <Text variant="label">Label format</Text>
      <ChoiceGroup aria-label="Label format" options={FORMATS} columns={isTablet ? 2 : 1} {...props} />
    </Stack>
  );
}

export function PrinterRow({ status }: { readonly status: string }) {
  return (
    <Row>
      <Icon name="printer" tone="muted" size={20} />
      <Text variant="label">Label printer</Text>
      <Stack grow>
        <Text tone="muted" align="right" aria-live="polite">
          {status}
        </Text>
      </Stack>
    </Row>
  );
}
