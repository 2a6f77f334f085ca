/*
 * Draws choices as cards that act as radio buttons, singly or as a group in a grid. The group
 * keeps no selection of its own: a press reports the card's value through onChange, and the mark
 * moves once the caller passes the new value back.
 */
import { View } from 'react-native';
import { Spinner } from '../feedback/spinner';
import type { IconName } from '../icons/icon-paths';
import { IconTile } from '../icons/icon-tile';
import { Grid } from '../layout/grid';
import { makeStyles } from '../look/theme';
import { space } from '../look/tokens';
import { Labelled } from '../text/labelled';
import { Tick } from './tick';
import { Touchable, type ControlProps } from './touchable';

export interface ChoiceCardProps extends ControlProps {
  readonly label: string;
  readonly description?: string;
  readonly icon?: IconName;
  readonly selected: boolean;
  readonly busy?: boolean;
  readonly onPress: () => void;
}

/**
 * busy stays in the rest props on purpose: it reaches Touchable through the spread and is read
 * again to put a spinner where the tick stands.
 */
export function ChoiceCard({ label, description, icon, selected, style, ...props }: ChoiceCardProps) {
  const styles = useStyles();
  return (
    <Touchable
      {...props}
      role="radio"
      aria-checked={selected}
      style={[styles.card, selected && styles.selected, style]}
      hoverStyle={selected ? styles.selected : styles.hovered}
      pressStyle={selected ? styles.selected : styles.pressed}
    >
      {icon && <IconTile name={icon} tone={selected ? 'onPrimary' : 'muted'} />}
      <Labelled label={label} description={description} />
      <View style={styles.mark}>{props.busy ? <Spinner /> : <Tick round checked={selected} />}</View>
    </Touchable>
  );
}

export interface Choice<Value> extends Omit<ChoiceCardProps, 'selected' | 'onPress'> {
  readonly value: Value;
}

export interface ChoiceGroupProps<Value> {
  readonly 'aria-label': string;
  /**
   * Values must be unique, since each also serves as its card's React key.
   */
  readonly options: readonly Choice<Value>[];
  /**
   * Compared strictly, so the number 1 does not select an option whose value is '1'. Null or
   * undefined selects no card, unless an untyped option value equals it.
   */
  readonly value: Value | null | undefined;
  /** Also called for the chosen card, so that a choice that failed can be made again. */
  readonly onChange: (value: Value) => void;
  readonly columns?: number;
  readonly disabled?: boolean;
}

/**
 * Comes before the option's own props, so an option that brings a style replaces this one rather
 * than adding to it.
 */
const FILL_ROW = { flexGrow: 1 };

export function ChoiceGroup<Value extends string | number>({
  options,
  value,
  onChange,
  columns = 1,
  disabled,
  ...props
}: ChoiceGroupProps<Value>) {
  // Each value is taken out of its option, so it does not travel on to the card as a prop. A card
  // is disabled if either the group or its own option says so.
  return (
    <Grid {...props} role="radiogroup" columns={columns} gap="sm">
      {options.map(({ value: own, ...card }) => (
        <ChoiceCard
          key={own}
          style={FILL_ROW}
          {...card}
          selected={own === value}
          disabled={disabled || card.disabled}
          onPress={() => onChange(own)}
        />
      ))}
    </Grid>
  );
}

/**
 * The mark has a fixed width, so the words beside it stay put when the spinner and the tick change
 * places.
 */
const useStyles = makeStyles((theme) => ({
  card: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: 14,
    paddingVertical: space.md,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
  },
  // A shadow thickens the outline, since a wider border would move the words.
  selected: {
    borderColor: theme.primary,
    backgroundColor: theme.accentLight,
    boxShadow: `inset 0 0 0 1px ${theme.primary}`,
  },
  hovered: { borderColor: theme.brandBorderStrong },
  pressed: { backgroundColor: theme.surfaceAlt },
  mark: { width: 24, alignItems: 'center' },
}));
