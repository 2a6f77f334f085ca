/*
 * Draws a set of labelled options as rows, or in columns, of which one can be chosen. The chosen
 * value belongs to the caller: a press only reports the option's value, and the mark moves when
 * the caller passes that value back.
 */
import { Grid, makeStyles, sizes, space, Text, Tick, Touchable } from '@brivel/ui';
import { View } from 'react-native';

/**
 * The value also serves as the row's React key, so it must be unique within a list.
 */
export interface RadioOption<Value> {
  readonly value: Value;
  readonly label: string;
  /** Of a short bar before the label. */
  readonly color?: string;
}

interface RadioListProps<Value> {
  readonly label: string;
  readonly options: readonly RadioOption<Value>[];
  /**
   * Null, or a value that isn't among the options, leaves all rows unmarked.
   */
  readonly value: Value | null;
  /**
   * Called on each press, also for the option already chosen, so the caller should tolerate a
   * repeated value.
   */
  readonly onChange: (value: Value) => void;
  readonly columns?: number;
  readonly disabled?: boolean;
}

/** One of a few short names, in rows low enough to stand in a form. */
export function RadioList<Value extends string | number>(props: RadioListProps<Value>) {
  const styles = useStyles();
  return (
    <Grid role="radiogroup" aria-label={props.label} columns={props.columns ?? 1} gap="sm">
      {props.options.map(({ value, label, color }) => {
        // Compared strictly, so a numeric id must be passed as a number: 3 doesn't match '3'.
        const isChosen = value === props.value;
        return (
          <Touchable
            key={value}
            role="radio"
            aria-label={label}
            aria-checked={isChosen}
            disabled={props.disabled}
            onPress={() => props.onChange(value)}
            style={[styles.row, isChosen && styles.chosen]}
            hoverStyle={isChosen ? styles.chosen : undefined}
          >
            <Tick round checked={isChosen} />
            {color ? <View style={[styles.bar, { backgroundColor: color }]} /> : null}
            <Text variant={isChosen ? 'strong' : 'body'} style={styles.label}>
              {label}
            </Text>
          </Touchable>
        );
      })}
    </Grid>
  );
}

const useStyles = makeStyles((theme) => ({
  row: {
    flexGrow: 1,
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
  },
  chosen: { borderColor: theme.primary, backgroundColor: theme.accentLight },
  bar: { width: 6, height: 24, borderRadius: 3 },
  label: { flex: 1 },
}));
