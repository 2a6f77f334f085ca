import { Badge, Chip, ChipRow, Row, space, Stack, Text, useLayout } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Eyebrow } from '../eyebrow';
import { productCount } from '../product-count';
import type { BrowserFlow } from './browser-flow';
import { sizeOf, type ProductGroup, type Shelves } from './shelves';

interface FilterPanelsProps {
  readonly flow: BrowserFlow;
  readonly shelves: Shelves;
  readonly categoryLabel?: string | null;
}

export const FilterPanels = memo(function FilterPanels({ flow, shelves, categoryLabel }: FilterPanelsProps) {
  const { types, manufacturers, filters } = shelves;
  const isSearch = types.length > 0;
  const typeName = types.find(({ key }) => key === filters.typeKey)?.name;
  const scope = typeName ?? (isSearch ? 'search results' : categoryLabel || 'the selected category');
  return (
    <>
      <FilterPanel
        eyebrow="PRODUCT TYPE"
        title="Filter by product type"
        context="Within search results"
        allLabel="All product types"
        hint="Filters the search results by product type"
        groups={types}
        selectedKey={filters.typeKey}
        onSelect={flow.selectType}
      />
      <FilterPanel
        eyebrow="MANUFACTURER"
        title="Filter by manufacturer"
        context={`Within ${scope}`}
        allLabel="All manufacturers"
        hint={isSearch ? 'Filters the search results by manufacturer' : undefined}
        groups={manufacturers}
        selectedKey={filters.manufacturerKey}
        onSelect={flow.selectManufacturer}
      />
    </>
  );
});

interface FilterPanelProps {
  readonly eyebrow: string;
  readonly title: string;
  readonly context: string;
  readonly allLabel: string;
  readonly hint?: string;
  readonly groups: readonly ProductGroup[];
  readonly selectedKey: string | null;
  readonly onSelect: (key: string | null) => void;
}

function FilterPanel({ eyebrow, title, context, allLabel, hint, groups, selectedKey, onSelect }: FilterPanelProps) {
  const { isSplit } = useLayout();
  if (groups.length === 0) return null;
  const chip = (key: string | null, label: string, count: number) => (
    <ManufacturerFilter
      key={JSON.stringify(key)}
      groupKey={key}
      label={label}
      count={count}
      selected={key === selectedKey}
      accessibilityHint={hint}
      onPress={onSelect}
    />
  );
  return (
    <Stack gap="sm">
      {/* On a phone the heading would push the first product out of sight. */}
      {isSplit && (
        <Row>
          <Row wrap grow gap="none" style={{ columnGap: space.sm }}>
            <Eyebrow>{eyebrow}</Eyebrow>
            <Text variant="label" style={styles.small}>
              {title}
            </Text>
            <Text variant="caption" tone="muted" style={styles.small}>
              {context}
            </Text>
          </Row>
          <Badge label={String(groups.length)} />
        </Row>
      )}
      <ChipRow aria-label={title} inset="lg" style={styles.toTheEdges}>
        {chip(null, allLabel, sizeOf(groups))}
        {groups.map((group) => chip(group.key, group.name, group.products.length))}
      </ChipRow>
    </Stack>
  );
}

interface ManufacturerFilterProps {
  readonly groupKey: string | null;
  readonly label: string;
  readonly count: number;
  readonly selected: boolean;
  readonly accessibilityHint?: string;
  readonly onPress: (key: string | null) => void;
}

const ManufacturerFilter = memo(function ManufacturerFilter(props: ManufacturerFilterProps) {
  const { groupKey, label, count, selected, accessibilityHint, onPress } = props;
  return (
    <Chip
      role="button"
      label={label}
      count={count}
      selected={selected}
      icon={selected ? 'check' : undefined}
      aria-label={`${label}, ${productCount(count)}`}
      accessibilityHint={accessibilityHint ?? 'Filters the products in the selected category'}
      onPress={() => onPress(groupKey)}
    />
  );
});

const styles = StyleSheet.create({
  small: { fontSize: 13, lineHeight: 18 },
  toTheEdges: { marginHorizontal: -space.lg },
});
