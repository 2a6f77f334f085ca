/*
 * Draws a row of number fields for measures in dots. The numbers belong to the parent; each field
 * keeps only its own text, so that half-typed input isn't rewritten under the cursor.
 */
import { PlainInput, Row } from '@brivel/ui';
import { useState } from 'react';
import { FIELD_IN_ROW } from '../../field-in-row';

interface DotsFieldProps {
  readonly name: string;
  readonly value: number;
  readonly editable: boolean;
  readonly onChange: (value: number) => void;
}

/** Whatever is typed becomes a number, even none at all: saving checks it. Meanwhile the text stays as typed. */
function DotsField({ name, value, editable, onChange }: DotsFieldProps) {
  // Shown only while it still converts to `value`: "08" stays as typed for 8, but if the parent
  // sets 40, "40" appears. `Object.is` is used because NaN equals itself there, so text that is no
  // number stays visible too.
  const [typed, setTyped] = useState(String(value));
  return (
    <PlainInput
      label={`${name} (dots)`}
      inputMode="numeric"
      value={Object.is(Number(typed), value) ? typed : String(value)}
      editable={editable}
      style={[FIELD_IN_ROW, { flexBasis: 104 }]}
      onChangeText={(text) => {
        setTyped(text);
        onChange(Number(text));
      }}
    />
  );
}

interface DotsFieldsProps<Name extends string> {
  readonly names: readonly Name[];
  readonly values: Readonly<Record<Name, number>>;
  readonly editable: boolean;
  readonly onChange: (name: Name, value: number) => void;
}

/**
 * Also the order on the screen.
 */
export const BOX_FIELDS = ['x', 'y', 'width', 'height'] as const;

/**
 * `Name` ties the names to the keys of `values`, so a name without a number doesn't compile.
 */
export function DotsFields<Name extends string>({ names, values, editable, onChange }: DotsFieldsProps<Name>) {
  return (
    <Row wrap>
      {names.map((name) => (
        <DotsField
          key={name}
          name={name}
          value={values[name]}
          editable={editable}
          onChange={(value) => onChange(name, value)}
        />
      ))}
    </Row>
  );
}
