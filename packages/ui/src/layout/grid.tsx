import { Children, isValidElement } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { space, type Space } from '../look/tokens';

export interface GridProps extends ViewProps {
  readonly columns: number;
  readonly gap?: Space;
}

/** Columns of equal width. Children keep their state when the number of columns changes. */
export function Grid({ columns, gap = 'md', children, ...props }: GridProps) {
  const halfGap = space[gap] / 2;
  // Rounded down, or a sum a hair above 100 % would wrap the last column.
  const width = `${Math.floor(10_000 / columns) / 100}%` as const;
  return (
    <View {...props}>
      <View style={[styles.cells, { margin: -halfGap }]}>
        {Children.toArray(children).map((child, index) => (
          <View key={isValidElement(child) ? child.key : index} style={{ width, padding: halfGap }}>
            {child}
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ cells: { flexDirection: 'row', flexWrap: 'wrap' } });
