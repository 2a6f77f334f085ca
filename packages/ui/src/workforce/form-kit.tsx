import { lightNativeTheme, type NativeTheme } from '@brivel/core';
import type { ReactNode, Ref } from 'react';
import { StyleSheet, Text, TextInput, View, type TextInputProps } from 'react-native';
import { Touchable } from '../controls/touchable';
import { makeStyles, useDeviceTheme } from '../look/theme';
import { space } from '../look/tokens';

function workforceStylesFor(theme: NativeTheme) {
  const outlined = { borderWidth: 1, borderColor: theme.border, backgroundColor: theme.surface };
  return StyleSheet.create({
    container: { flex: 1, gap: space.lg, padding: space.lg, backgroundColor: theme.bg },
    title: { color: theme.ink, fontSize: 30, fontWeight: '600' },
    big: { color: theme.ink, fontSize: 25, fontWeight: '600' },
    card: { ...outlined, gap: space.md, padding: 20, borderRadius: theme.radiusXl },
    cardTitle: { color: theme.ink, fontSize: 18, fontWeight: '600' },
    row: { gap: space.xs, paddingVertical: space.md, borderBottomWidth: 1, borderBottomColor: theme.border },
    rowText: { color: theme.textSecondary, fontSize: 15, fontWeight: '500' },
    muted: { color: theme.textMuted, fontSize: 15 },
    error: { color: theme.danger, fontSize: 15 },
    // The padding makes a button a full touch target.
    button: {
      ...outlined,
      minHeight: 44,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: space.lg,
      paddingVertical: space.md,
      borderRadius: theme.radiusLg,
    },
    primaryButton: { backgroundColor: theme.primary, borderColor: theme.primary },
    dangerButton: { borderColor: theme.danger },
    buttonText: { color: theme.ink, fontSize: 15, lineHeight: 22, fontWeight: '600' },
    primaryButtonText: { color: theme.primaryText },
    input: {
      ...outlined,
      minHeight: 46,
      padding: 14,
      borderRadius: theme.radiusLg,
      color: theme.ink,
      fontSize: 16,
      outlineColor: theme.primary,
    },
  });
}

/** The styles of the workday dialogs. They follow the device's colour scheme, not the app's preference. */
export const useWorkforceStyles = makeStyles(workforceStylesFor, useDeviceTheme);

export const styles = workforceStylesFor(lightNativeTheme);

const own = StyleSheet.create({ field: { gap: 6 }, hovered: { opacity: 0.96 }, pressed: { opacity: 0.7 } });

export interface ActionProps {
  readonly label: string;
  readonly onPress: () => void;
  readonly disabled?: boolean;
  readonly danger?: boolean;
  readonly primary?: boolean;
}

export function Action({ label, onPress, disabled, danger, primary }: ActionProps) {
  const sheet = useWorkforceStyles();
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      style={[sheet.button, primary && sheet.primaryButton, danger && sheet.dangerButton]}
      hoverStyle={own.hovered}
      pressStyle={own.pressed}
    >
      <Text style={[sheet.buttonText, primary && sheet.primaryButtonText]}>{label}</Text>
    </Touchable>
  );
}

export function Card({ title, children }: { readonly title: string; readonly children?: ReactNode }) {
  const sheet = useWorkforceStyles();
  return (
    <View style={sheet.card}>
      <Text role="heading" aria-level={2} style={sheet.cardTitle}>
        {title}
      </Text>
      {children}
    </View>
  );
}

export interface FieldProps extends Pick<
  TextInputProps,
  'value' | 'onChangeText' | 'placeholder' | 'secureTextEntry' | 'keyboardType' | 'onSubmitEditing'
> {
  readonly label: string;
  readonly ref?: Ref<TextInput>;
}

export function Field({ label, ...input }: FieldProps) {
  const sheet = useWorkforceStyles();
  const theme = useDeviceTheme();
  return (
    <View style={own.field}>
      <Text aria-hidden style={sheet.muted}>
        {label}
      </Text>
      <TextInput
        {...input}
        aria-label={label}
        placeholderTextColor={theme.textMuted}
        autoCapitalize="none"
        autoCorrect={false}
        style={sheet.input}
      />
    </View>
  );
}
