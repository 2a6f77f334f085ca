import { Row, Stack, Text, TextField } from '@brivel/ui';

/** In the order shown. `place` is the part's in "YYYY-MM-DD". */
const PARTS = [
  { label: 'Month', placeholder: 'MM', place: 1 },
  { label: 'Day', placeholder: 'DD', place: 2 },
  { label: 'Year', placeholder: 'YYYY', place: 0 },
] as const;

interface BirthDateFieldsProps {
  /** Year, month and day joined by "-", however little of them is typed: "-7-". */
  readonly value: string;
  readonly onChange: (value: string) => void;
}

export function BirthDateFields({ value, onChange }: BirthDateFieldsProps) {
  const [year = '', month = '', day = ''] = value.split('-');
  const typed = [year, month, day] as const;

  function setPart(place: number, digits: string): void {
    const parts = typed.map((part, index) => (index === place ? digits : part));
    onChange(parts.some(Boolean) ? parts.join('-') : '');
  }

  return (
    <Stack gap="xs">
      <Text variant="label">Date of Birth *</Text>
      <Row align="flex-start">
        {PARTS.map(({ label, placeholder, place }) => (
          <TextField
            key={label}
            label={label}
            aria-label={`Birth ${label.toLowerCase()}`}
            placeholder={placeholder}
            inputMode="numeric"
            autoCorrect={false}
            maxLength={placeholder.length}
            value={typed[place]}
            onChangeText={(text) => setPart(place, text.replace(/\D/g, '').slice(0, placeholder.length))}
            onBlur={() => {
              if (label !== 'Year' && typed[place].length === 1) setPart(place, `0${typed[place]}`);
            }}
            style={{ flex: label === 'Year' ? 3 : 2 }}
          />
        ))}
      </Row>
    </Stack>
  );
}
