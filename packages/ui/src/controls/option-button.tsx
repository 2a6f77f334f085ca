import { makeStyles } from '../look/theme';
import { sizes, space, textGrowth } from '../look/tokens';
import { Text } from '../text/text';
import { Touchable, type ControlProps } from './touchable';

export interface OptionButtonProps extends ControlProps {
  readonly label: string;
  /** A second line: the price, or why it can't be chosen. */
  readonly detail?: string;
  readonly selected?: boolean;
  readonly onPress: () => void;
}

/** A box among a few of equal width, in a `Row` or a `Grid`: tips, weights, notes of cash. */
export function OptionButton({ label, detail, selected = false, style, ...props }: OptionButtonProps) {
  const styles = useStyles();
  return (
    <Touchable
      {...props}
      aria-selected={selected}
      style={[styles.option, selected && styles.selected, style]}
      hoverStyle={selected ? styles.selected : styles.hovered}
      pressStyle={styles.selected}
      disabledStyle={styles.disabled}
    >
      <Text
        variant="strong"
        tone={props.disabled ? 'muted' : selected ? 'primary' : 'default'}
        align="center"
        tabular
        maxFontSizeMultiplier={textGrowth.inControl}
      >
        {label}
      </Text>
      {detail ? (
        <Text variant="caption" tone={selected ? 'primary' : 'muted'} align="center" tabular>
          {detail}
        </Text>
      ) : null}
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  option: {
    flex: 1,
    alignSelf: 'stretch',
    minHeight: sizes.touch,
    justifyContent: 'center',
    paddingHorizontal: space.xs,
    paddingVertical: 6,
    borderRadius: theme.radiusLg,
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
  // Not faded: its detail says why it can't be chosen.
  disabled: { borderStyle: 'dashed', backgroundColor: theme.bg },
  hovered: { borderColor: theme.brandBorderStrong },
}));
