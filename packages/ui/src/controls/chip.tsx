/*
 * Draws a pill that can be chosen, with an optional icon and count, and reports its state in the
 * way its role calls for. Inside a ChipRow it also hands over its position, so that the row can
 * scroll the selected chip into view.
 */
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { makeStyles, useTheme } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { useSightInRow } from './chip-row';
import { Touchable, type ControlProps, type TouchableProps } from './touchable';

export interface ChipProps extends ControlProps, Pick<TouchableProps, 'disabledStyle'> {
  readonly label: string;
  readonly onPress: () => void;
  readonly selected?: boolean;
  readonly icon?: IconName;
  /** How many stand behind it. */
  readonly count?: number;
  /** A radio is one of several, a checkbox any of several. */
  readonly role?: 'radio' | 'checkbox' | 'tab' | 'button';
}

export function Chip({ label, selected = false, icon, count, role = 'radio', style, ...props }: ChipProps) {
  const styles = useStyles();
  const theme = useTheme();
  // Undefined outside a ChipRow, where there is nothing to scroll, so a chip can also stand alone.
  const onLayout = useSightInRow(selected);
  const color = selected ? theme.bg : theme.textSecondary;
  // The label stands before the spread, so a caller's aria-label replaces it; role and onLayout
  // stand after it and cannot be replaced that way. A count of 0 is still shown and spoken, as in
  // "Open, 0", because only undefined leaves it out.
  return (
    <Touchable
      aria-label={count === undefined ? label : `${label}, ${count}`}
      {...props}
      onLayout={onLayout}
      role={role}
      aria-selected={role === 'tab' || role === 'button' ? selected : undefined}
      aria-checked={role === 'radio' || role === 'checkbox' ? selected : undefined}
      style={[styles.chip, selected && styles.selected, style]}
      hoverStyle={selected ? styles.selected : undefined}
      pressStyle={selected ? styles.selectedPressed : undefined}
    >
      {icon && <Icon name={icon} color={color} size={18} />}
      <Text variant="strong" numberOfLines={1} style={[styles.label, { color }]}>
        {label}
      </Text>
      {count !== undefined && (
        <Text variant="caption" tabular style={{ color }}>
          {count}
        </Text>
      )}
    </Touchable>
  );
}

/**
 * The border is there in both states and only changes colour, so selecting a chip does not alter
 * its size.
 */
const useStyles = makeStyles((theme) => ({
  chip: {
    minHeight: sizes.touch,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    paddingHorizontal: 18,
    borderRadius: theme.radiusPill,
    borderWidth: 1,
    borderColor: theme.border,
  },
  label: { flexShrink: 1 },
  selected: { backgroundColor: theme.ink, borderColor: theme.ink },
  selectedPressed: { opacity: 0.8 },
}));
