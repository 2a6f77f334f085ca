import { centsText, withDigit } from '@brivel/payments';
import { makeStyles, Row, SelectingInput, selectWhole, sizes, space, Text, typeScale } from '@brivel/ui';
import { useLayoutEffect, useRef } from 'react';
import type { TextInput } from 'react-native';

interface FigureLineProps {
  readonly label: string;
  readonly value: string;
  /** The cashier has something to do about it. */
  readonly stands?: boolean;
  /** Why there is nothing to do about it yet. */
  readonly missing?: string | null;
}

export function FigureLine({ label, value, stands, missing }: FigureLineProps) {
  return (
    <Row accessible aria-live="polite" justify="space-between">
      <Text>{`${label}: `}</Text>
      {missing ? (
        <Text variant="strong" tone="warning" tabular>
          {missing}
        </Text>
      ) : null}
      <Text variant="heading" role="none" tone={stands ? 'success' : 'default'} tabular>
        {value}
      </Text>
    </Row>
  );
}

interface TypedFigureLineProps {
  readonly label: string;
  readonly cents: number;
  /** The next digit takes its place. */
  readonly isUntouched: boolean;
  readonly onChange: (cents: number) => void;
  readonly onSubmit: () => void;
}

/** The amount that the keypad fills. A real keyboard fills it the same way, and the screen's keyboard stays away. */
export function TypedFigureLine({ label, cents, isUntouched, onChange, onSubmit }: TypedFigureLineProps) {
  const styles = useStyles();
  // More digits than any amount has are a scanned code, and the Enter that ends it must not confirm the sale.
  const hasOverflowed = useRef(false);
  const input = useRef<TextInput>(null);

  useLayoutEffect(() => {
    // Another total leaves the cursor behind it, where the next digit would be added.
    if (isUntouched && input.current?.isFocused()) selectWhole(input.current, centsText(cents));
  }, [isUntouched, cents]);

  function type(text: string) {
    const digits = text.match(/\d/g) ?? [];
    const typed = digits.reduce((held, digit) => withDigit(held, Number(digit)), 0);
    hasOverflowed.current = typed !== Number(digits.join(''));
    onChange(typed);
  }

  return (
    <Row>
      <Text>{`${label}: `}</Text>
      <SelectingInput
        ref={input}
        aria-label={label}
        autoFocus
        selectTextOnFocus
        caretHidden
        inputMode="none"
        showSoftInputOnFocus={false}
        blurOnSubmit={false}
        // Beside its label, which does grow, a small phone has no room for larger digits.
        maxFontSizeMultiplier={1}
        value={centsText(cents)}
        onChangeText={type}
        onSubmitEditing={() => !hasOverflowed.current && onSubmit()}
        style={styles.figure}
      />
    </Row>
  );
}

const useStyles = makeStyles((theme) => ({
  figure: {
    ...typeScale.display,
    flex: 1,
    minWidth: 0,
    minHeight: sizes.touch,
    marginRight: -space.sm,
    paddingVertical: 0,
    paddingHorizontal: space.sm,
    borderRadius: 10,
    outlineColor: theme.primary,
    color: theme.ink,
    textAlign: 'right',
    fontVariant: ['tabular-nums'],
  },
}));
