import { useId, useState, type Ref } from 'react';
import { View, type TextInput, type TextInputProps } from 'react-native';
import { makeStyles } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';
import { describedBy, FieldFrame, KEEP_FOCUS_ON_ENTER, useInputBoxStyles, type FieldWords } from './field-frame';
import { SelectingInput } from './selecting-input';

type PassedOn =
  | 'autoFocus'
  | 'editable'
  | 'returnKeyType'
  | 'selectTextOnFocus'
  | 'showSoftInputOnFocus'
  | 'aria-label';

export interface PinFieldProps extends FieldWords, Pick<TextInputProps, PassedOn> {
  readonly value: string;
  /** Gets digits only, at most `length` of them. */
  readonly onChangeText: (digits: string) => void;
  readonly length?: number;
  /** A PIN shows dots; a one-time code shows its digits. */
  readonly kind?: 'pin' | 'code';
  readonly onSubmit?: () => void;
  readonly ref?: Ref<TextInput>;
}

/** One unseen input lies over the cells, so typing, pasting and screen readers work as in any field. */
export function PinField({
  label,
  hideLabel,
  hint,
  error,
  style,
  value,
  onChangeText,
  length = 6,
  kind = 'pin',
  onSubmit,
  ...input
}: PinFieldProps) {
  const styles = useStyles();
  const box = useInputBoxStyles();
  const noteId = useId();
  const [focused, setFocused] = useState(false);
  const words = { label, hideLabel, hint, error };
  const isSecret = kind === 'pin';
  const cursor = focused ? Math.min(value.length, length - 1) : null;

  function renderCell(_: unknown, index: number) {
    const digit = value[index];
    const isNext = index === cursor;
    return (
      <View
        key={index}
        style={[
          box.box,
          styles.cell,
          input.editable === false && box.locked,
          isNext && box.focused,
          error ? [box.invalid, isNext && box.invalidFocused] : null,
        ]}
      >
        {digit &&
          (isSecret ? (
            <View style={styles.dot} />
          ) : (
            <Text tabular style={styles.digit}>
              {digit}
            </Text>
          ))}
      </View>
    );
  }

  return (
    <FieldFrame {...words} noteId={noteId} style={style}>
      <View>
        <View aria-hidden style={styles.cells}>
          {Array.from({ length }, renderCell)}
        </View>
        <SelectingInput
          {...describedBy(words, noteId)}
          {...KEEP_FOCUS_ON_ENTER}
          {...input}
          value={value}
          // No `maxLength`: it would cut a pasted "123 456" before the blank is dropped.
          onChangeText={(text) => onChangeText(text.replace(/\D/g, '').slice(0, length))}
          onSubmitEditing={() => onSubmit?.()}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          keyboardType="number-pad"
          secureTextEntry={isSecret}
          autoComplete={isSecret ? 'off' : 'one-time-code'}
          autoCorrect={false}
          caretHidden
          style={styles.input}
        />
      </View>
    </FieldFrame>
  );
}

const useStyles = makeStyles((theme) => ({
  cells: { flexDirection: 'row', gap: space.sm },
  cell: { flex: 1, minHeight: 56, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 12, height: 12, borderRadius: 6, backgroundColor: theme.ink },
  digit: { fontSize: 24, lineHeight: 30, fontWeight: '600' },
  // Not quite transparent, or Android hides it from screen readers. Tiny, so that a tap lands after the last digit.
  input: {
    position: 'absolute',
    width: '100%',
    height: '100%',
    padding: 0,
    opacity: 0.02,
    color: 'transparent',
    fontSize: 1,
  },
}));
