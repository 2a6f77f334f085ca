import { Children, isValidElement, type ReactNode } from 'react';
import { View } from 'react-native';
import { Touchable, type ControlProps } from '../controls/touchable';
import { Spinner } from '../feedback/spinner';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { IconTile } from '../icons/icon-tile';
import { makeStyles } from '../look/theme';
import { space } from '../look/tokens';
import { Labelled } from '../text/labelled';
import { Text } from '../text/text';

export interface ListRowProps extends ControlProps {
  readonly label: string;
  readonly description?: string;
  readonly icon?: IconName;
  /** In place of an icon, an avatar for instance. */
  readonly leading?: ReactNode;
  readonly value?: string;
  /** In place of the chevron of a row that can be pressed. */
  readonly trailing?: ReactNode;
  readonly danger?: boolean;
  readonly busy?: boolean;
  /** The row whose details stand in the other pane. */
  readonly selected?: boolean;
  readonly onPress?: () => void;
}

export function ListRow({
  label,
  description,
  icon,
  leading,
  value,
  trailing,
  danger,
  busy,
  selected,
  onPress,
  disabled,
  style,
  ...props
}: ListRowProps) {
  const styles = useStyles();
  const chevron = onPress && <Icon name="chevron-right" tone="muted" size={18} />;
  const content = (
    <>
      {icon ? <IconTile name={icon} tone={danger ? 'danger' : 'primary'} /> : leading}
      <Labelled label={label} description={description} tone={danger ? 'danger' : 'default'} />
      {value ? (
        <Text tone="muted" align="right" style={styles.value}>
          {value}
        </Text>
      ) : null}
      {busy ? <Spinner /> : (trailing ?? chevron)}
    </>
  );
  if (!onPress)
    return (
      <View {...props} style={[styles.row, style]}>
        {content}
      </View>
    );
  return (
    <Touchable
      {...props}
      onPress={onPress}
      disabled={disabled}
      busy={busy}
      aria-selected={selected}
      style={[styles.row, selected && styles.selected, style]}
      hoverStyle={selected ? styles.selected : undefined}
    >
      {content}
    </Touchable>
  );
}

export interface ListSectionProps {
  readonly title?: string;
  readonly children?: ReactNode;
}

/** Rows on one card, with hairlines between them. */
export function ListSection({ title, children }: ListSectionProps) {
  const styles = useStyles();
  return (
    <View style={styles.section}>
      {title ? <Text variant="subheading">{title}</Text> : null}
      <View style={styles.rows}>
        {Children.toArray(children).map((row, index) => (
          <View key={isValidElement(row) ? row.key : index} style={index > 0 && styles.divided}>
            {row}
          </View>
        ))}
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  section: { gap: space.sm },
  rows: {
    overflow: 'hidden',
    borderRadius: theme.radiusXl,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  divided: { borderTopWidth: 1, borderTopColor: theme.borderLight },
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
    // The section clips its rows, so the focus ring lies inside.
    outlineOffset: -4,
  },
  selected: { backgroundColor: theme.accentLight },
  value: { maxWidth: '55%' },
}));
