/*
 * The pieces that fill a settings page: cards, figures, empty states, fields, buttons and
 * switches. Each wraps its output in InDeviceTheme, so it follows the device's colour scheme even
 * when it is used outside the settings shell. The style sheet reads the device's theme directly,
 * because a component's own hooks run outside the scope that it draws. Values and presses pass
 * straight through, and no state is kept here.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Button } from '../controls/button';
import { SwitchRow } from '../controls/toggles';
import { TextField, type TextFieldProps } from '../fields/text-field';
import type { IconName } from '../icons/icon-paths';
import { makeStyles, useDeviceTheme } from '../look/theme';
import { space } from '../look/tokens';
import { Card } from '../surfaces/card';
import { Text } from '../text/text';
import { InDeviceTheme } from './in-device-theme';

export interface SectionCardProps {
  readonly title?: string;
  readonly subtitle?: string;
  readonly children?: ReactNode;
}

/**
 * An empty title or subtitle counts as absent. With neither, the view around them goes too, so the
 * children don't start below an empty block.
 */
export function SectionCard({ title, subtitle, children }: SectionCardProps) {
  const styles = useStyles();
  return (
    <InDeviceTheme>
      <Card>
        {title || subtitle ? (
          <View style={styles.words}>
            {title ? <Text variant="subheading">{title}</Text> : null}
            {subtitle ? <Text tone="muted">{subtitle}</Text> : null}
          </View>
        ) : null}
        {children}
      </Card>
    </InDeviceTheme>
  );
}

/** Several share a row that wraps. */
export function Metric({ label, value }: { readonly label: string; readonly value: string | number }) {
  // The outer view is accessible as a whole, so label and value are read out together. The value
  // is drawn without a test, so 0 appears as a figure and doesn't vanish.
  const styles = useStyles();
  return (
    <InDeviceTheme>
      <View accessible style={[styles.box, styles.metric]}>
        <Text variant="label" tone="muted" bold>
          {label}
        </Text>
        <Text variant="subheading" role="none" tabular>
          {value}
        </Text>
      </View>
    </InDeviceTheme>
  );
}

/**
 * The dashed outline comes from laying the empty style over the box, whose border width and radius
 * it keeps.
 */
export function EmptyState({ title, detail }: { readonly title: string; readonly detail?: string }) {
  const styles = useStyles();
  return (
    <InDeviceTheme>
      <View style={[styles.box, styles.empty]}>
        <Text bold align="center">
          {title}
        </Text>
        {detail ? (
          <Text tone="muted" align="center">
            {detail}
          </Text>
        ) : null}
      </View>
    </InDeviceTheme>
  );
}

/** A field that leaves what is typed as it is. */
export function PlainInput(props: TextFieldProps) {
  // autoCapitalize stands after the spread, so a caller's own setting for it has no effect; all
  // other props reach the field as given.
  return (
    <InDeviceTheme>
      <TextField {...props} autoCapitalize="none" />
    </InDeviceTheme>
  );
}

export interface SmallButtonProps {
  readonly label: string;
  readonly onPress: () => void;
  readonly disabled?: boolean;
  /**
   * Apart from primary, each name is also a key in the style sheet below, so a new variant needs a
   * style of the same name.
   */
  readonly variant?: 'primary' | 'ghost' | 'danger';
  readonly icon?: IconName;
  readonly busy?: boolean;
  readonly 'aria-label'?: string;
}

/**
 * "ghost" is called "quiet" by the Button. Primary adds no style, since the condition then yields
 * false. The variant and both styles follow the spread and so win over anything in the props.
 */
export function SmallButton({ variant = 'primary', ...props }: SmallButtonProps) {
  const styles = useStyles();
  return (
    <InDeviceTheme>
      <Button
        {...props}
        variant={variant === 'ghost' ? 'quiet' : variant}
        style={variant !== 'primary' && styles[variant]}
        disabledStyle={styles.disabled}
      />
    </InDeviceTheme>
  );
}

export interface ToggleRowProps {
  readonly title: string;
  readonly subtitle?: string;
  /**
   * The switch shows this value, so onValueChange has to lead to a new one or the row stays as it
   * was.
   */
  readonly value: boolean;
  readonly onValueChange: (value: boolean) => void;
  readonly disabled?: boolean;
}

/** No caller in the app. */
export function ToggleRow({ title, subtitle, value, onValueChange, disabled }: ToggleRowProps) {
  // Only translates the names of the props to those of the SwitchRow.
  return (
    <InDeviceTheme>
      <SwitchRow label={title} description={subtitle} checked={value} onChange={onValueChange} disabled={disabled} />
    </InDeviceTheme>
  );
}

/**
 * Metric, empty and danger are partial: the first two lie over box, and danger changes just the
 * colour of the Button's border.
 */
const useStyles = makeStyles(
  (theme) => ({
    words: { gap: 2 },
    box: { gap: 2, borderRadius: theme.radiusMd, borderWidth: 1, borderColor: theme.border },
    metric: {
      flexGrow: 1,
      minWidth: 120,
      paddingHorizontal: 14,
      paddingVertical: 10,
      backgroundColor: theme.surfaceAlt,
    },
    empty: { padding: space.xl, borderStyle: 'dashed', borderColor: theme.brandBorderStrong },
    ghost: { borderWidth: 1, borderColor: theme.border, backgroundColor: theme.surface },
    danger: { borderColor: theme.danger },
    disabled: { opacity: 0.5 },
  }),
  useDeviceTheme,
);
