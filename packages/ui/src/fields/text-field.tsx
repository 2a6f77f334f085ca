import { useContext, useEffect, useId, useImperativeHandle, useRef, useState, type ReactNode, type Ref } from 'react';
import { StyleSheet, View, type TextInput, type TextInputProps } from 'react-native';
import { IconButton } from '../controls/icon-button';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { CUT_SHORT } from '../look/platform-look';
import { useTheme } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { UnderCover } from '../overlays/overlay-layer';
import { Text } from '../text/text';
import { describedBy, FieldFrame, KEEP_FOCUS_ON_ENTER, useInputBoxStyles, type FieldWords } from './field-frame';
import { SelectingInput } from './selecting-input';

export interface TextFieldProps extends FieldWords, Omit<TextInputProps, 'style'> {
  /** Enter, or the keyboard's action key. */
  readonly onSubmit?: () => void;
  /** Hides the text, and offers a button that shows it. */
  readonly password?: boolean;
  /** For the one figure that a sheet is about: the cash received, the count of a till. */
  readonly large?: boolean;
  readonly icon?: IconName;
  readonly prefix?: string;
  readonly suffix?: string;
  /** A control at the end of the box. */
  readonly trailing?: ReactNode;
  readonly ref?: Ref<TextInput>;
}

const AS_TYPED: TextInputProps = { autoCapitalize: 'none', autoCorrect: false };

/** A field can't take the focus under a cover, and on a phone its keyboard would lie above that. So it waits. */
function useUncoveredFocus(wanted: boolean, outer: TextFieldProps['ref']) {
  const covered = useContext(UnderCover);
  const ref = useRef<TextInput>(null);
  useImperativeHandle<TextInput | null, TextInput | null>(outer, () => ref.current, []);
  const isDue = useRef(wanted && covered);
  useEffect(() => {
    if (covered || !isDue.current) return;
    isDue.current = false;
    ref.current?.focus();
  }, [covered]);
  return { ref, autoFocus: wanted && !covered };
}

export function TextField({
  label,
  hideLabel,
  hint,
  error,
  style,
  onSubmit,
  password,
  large,
  icon,
  prefix,
  suffix,
  trailing,
  autoFocus = false,
  ref,
  ...input
}: TextFieldProps) {
  const theme = useTheme();
  const box = useInputBoxStyles();
  const noteId = useId();
  const field = useUncoveredFocus(autoFocus, ref);
  const [focused, setFocused] = useState(false);
  const [revealed, setRevealed] = useState(false);
  const words = { label, hideLabel, hint, error };
  const locked = input.editable === false || input.readOnly === true;

  return (
    <FieldFrame {...words} noteId={noteId} style={style}>
      <View
        style={[
          box.box,
          styles.row,
          locked && box.locked,
          focused && box.focused,
          error ? [box.invalid, focused && box.invalidFocused] : null,
        ]}
      >
        {icon && (
          <View style={styles.before}>
            <Icon name={icon} tone="muted" size={20} />
          </View>
        )}
        {prefix ? (
          <Text tone="muted" style={[styles.affix, styles.before, large && styles.largeAffix]}>
            {prefix}
          </Text>
        ) : null}
        <SelectingInput
          {...describedBy(words, noteId)}
          {...(password && AS_TYPED)}
          {...(!input.multiline && KEEP_FOCUS_ON_ENTER)}
          secureTextEntry={password && !revealed}
          placeholderTextColor={theme.textMuted}
          cursorColor={theme.primary}
          {...input}
          {...field}
          onSubmitEditing={(event) => {
            onSubmit?.();
            input.onSubmitEditing?.(event);
          }}
          onFocus={(event) => {
            setFocused(true);
            input.onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            input.onBlur?.(event);
          }}
          style={[
            styles.input,
            { color: theme.ink },
            icon || prefix ? styles.afterPrefix : null,
            large && styles.large,
            // A hint as bold as an amount would pass for one that has been typed.
            large && !input.value && styles.largeHint,
            input.multiline && styles.multiline,
          ]}
        />
        {suffix ? (
          <Text tone="muted" style={styles.after}>
            {suffix}
          </Text>
        ) : null}
        {password && (
          <IconButton
            icon={revealed ? 'eye-off' : 'eye'}
            label={revealed ? 'Hide password' : 'Show password'}
            tone="muted"
            onPress={() => setRevealed(!revealed)}
          />
        )}
        {trailing}
      </View>
    </FieldFrame>
  );
}

const INSET = 14;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  input: {
    ...CUT_SHORT,
    flex: 1,
    minWidth: 0,
    minHeight: sizes.touch,
    paddingLeft: INSET,
    paddingRight: INSET,
    paddingVertical: 0,
    borderRadius: 11,
    fontSize: 16,
    // The box around it shows the focus.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  afterPrefix: { paddingLeft: space.sm },
  multiline: { minHeight: 96, paddingVertical: space.md, textAlignVertical: 'top' },
  large: { minHeight: 64, fontSize: 30, fontWeight: '700', fontVariant: ['tabular-nums'] },
  largeHint: { fontWeight: '400' },
  largeAffix: { fontSize: 24, lineHeight: 30, fontWeight: '600' },
  affix: { fontSize: 16 },
  before: { marginLeft: INSET },
  after: { marginRight: INSET },
});
