import { TextField, type TextFieldProps } from './text-field';
import { useNumberDraft } from './use-number-draft';

export interface AmountFieldProps extends Omit<
  TextFieldProps,
  'value' | 'defaultValue' | 'onChange' | 'onChangeText' | 'password' | 'multiline'
> {
  readonly value: number | null;
  /** Null while the field holds no number: a blank field is never 0. */
  readonly onChange: (value: number | null) => void;
  /** In place of the "$" in front, for what is no money: "%", "g". */
  readonly unit?: string;
  /** A key that would go beyond them is not taken. */
  readonly decimals?: number;
}

/** A field for a number that isn't negative. It keeps an unfinished decimal, and tidies it when the focus leaves. */
export function AmountField({ value, onChange, unit, decimals = 2, error, ...field }: AmountFieldProps) {
  const [draft, setDraft] = useNumberDraft(value);
  const isMoney = unit === undefined;
  // "1,250" may mean 1250 or 1.25, so it stays as typed and counts as nothing.
  const hasComma = draft?.includes(',') === true;
  const commaAdvice = isMoney ? 'Use a point for cents, like 12.50.' : 'Use a point for decimals, like 3.5.';
  const tidy = (number: number) => (isMoney ? number.toFixed(decimals) : String(Number(number.toFixed(decimals))));

  function type(typed: string) {
    const text = typed.trim();
    const shape = decimals > 0 ? new RegExp(`^[\\d,]*(\\.\\d{0,${decimals}})?$`) : /^\d*$/;
    if (!shape.test(text)) return;
    const number = text === '' ? Number.NaN : Number(text);
    const reads = Number.isFinite(number) ? number : null;
    setDraft({ text, reads });
    onChange(reads);
  }

  return (
    <TextField
      placeholder={isMoney ? '0.00' : '0'}
      prefix={isMoney ? '$' : undefined}
      suffix={unit}
      inputMode={decimals > 0 ? 'decimal' : 'numeric'}
      autoComplete="off"
      selectTextOnFocus
      {...field}
      value={draft ?? (value === null ? '' : tidy(value))}
      error={hasComma ? commaAdvice : error}
      onChangeText={type}
      onBlur={(event) => {
        if (!hasComma) setDraft(null);
        field.onBlur?.(event);
      }}
    />
  );
}
