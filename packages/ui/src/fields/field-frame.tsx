import type { ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type TextInputProps, type ViewStyle } from 'react-native';
import { makeStyles } from '../look/theme';
import { Text } from '../text/text';

export interface FieldWords {
  readonly label: string;
  /** The label is then only read aloud. */
  readonly hideLabel?: boolean;
  readonly hint?: string;
  /** Takes the hint's place, and is announced. */
  readonly error?: string | null;
  readonly style?: StyleProp<ViewStyle>;
}

interface FieldFrameProps extends FieldWords {
  readonly noteId: string;
  readonly children: ReactNode;
}

/** The label above an input and the hint or error below it. */
export function FieldFrame({ label, hideLabel, hint, error, noteId, style, children }: FieldFrameProps) {
  return (
    <View style={[styles.field, style]}>
      {!hideLabel && (
        <Text variant="label" aria-hidden>
          {label}
        </Text>
      )}
      {children}
      {error ? (
        <Text id={noteId} role="alert" aria-live="assertive" variant="caption" tone="danger">
          {error}
        </Text>
      ) : null}
      {hint && !error ? (
        <Text id={noteId} variant="caption" tone="muted">
          {hint}
        </Text>
      ) : null}
    </View>
  );
}

/** Ties an input to its frame's words. */
export function describedBy({ label, hint, error }: FieldWords, noteId: string) {
  return {
    'aria-label': label,
    'aria-invalid': Boolean(error),
    'aria-describedby': error || hint ? noteId : undefined,
  };
}

/** After Enter the focus stays, so that a refused entry can be mended at once. Each platform reads one of the two. */
export const KEEP_FOCUS_ON_ENTER: TextInputProps = { submitBehavior: 'submit', blurOnSubmit: false };

const styles = StyleSheet.create({ field: { gap: 6 } });

export const useInputBoxStyles = makeStyles((theme) => ({
  box: {
    borderWidth: 1,
    borderColor: theme.brandBorderStrong,
    borderRadius: theme.radiusLg,
    backgroundColor: theme.surface,
  },
  // A shadow thickens the outline, since a wider border would move the text.
  focused: { borderColor: theme.primary, boxShadow: `0 0 0 1px ${theme.primary}` },
  invalid: { borderColor: theme.danger },
  invalidFocused: { boxShadow: `0 0 0 1px ${theme.danger}` },
  locked: { borderColor: theme.border, backgroundColor: theme.surfaceAlt },
}));
