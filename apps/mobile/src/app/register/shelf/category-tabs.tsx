import { ChipRow, Panel, PillButton, space, useLayout } from '@brivel/ui';
import { ScrollView, StyleSheet } from 'react-native';

export interface CategoryTabsProps {
  readonly vertical?: boolean;
  readonly categories: readonly { readonly id: number; readonly label: string }[];
  readonly selectedCategoryId: number | null;
  readonly onSelect: (categoryId: number) => unknown;
}

const HEADING = { title: 'Categories', subtitle: 'Browse the active menu' };

export function CategoryTabs({ vertical = false, categories, selectedCategoryId, onSelect }: CategoryTabsProps) {
  const { isSplit, isShort } = useLayout();
  const isHeadless = isShort || !isSplit;
  const pills = categories.map(({ id, label }) => (
    <PillButton key={id} label={label} active={id === selectedCategoryId} onPress={() => onSelect(id)} />
  ));

  if (vertical) {
    return (
      <Panel {...HEADING} fill bare flush>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.column}>
          {pills}
        </ScrollView>
      </Panel>
    );
  }
  return (
    <Panel
      {...HEADING}
      bare
      flush
      dense
      headless={isHeadless}
      style={isHeadless ? styles.overSearch : styles.underHeading}
    >
      <ChipRow aria-label={HEADING.subtitle} inset="lg">
        {pills}
      </ChipRow>
    </Panel>
  );
}

const styles = StyleSheet.create({
  underHeading: { marginTop: -space.sm },
  overSearch: { marginBottom: space.sm },
  column: { gap: space.sm, paddingLeft: space.lg, paddingRight: space.xs, paddingVertical: space.xs },
});
