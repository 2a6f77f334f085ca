import type { ProductDetail } from '@brivel/records';
import {
  BusyState,
  Button,
  EmptyState,
  FORM_SCROLLING,
  IconButton,
  Notice,
  Row,
  SearchField,
  Segmented,
  Sheet,
  sizes,
  space,
  Stack,
  Text,
  useLayout,
  VirtualList,
} from '@brivel/ui';
import { useCallback, useEffect, useMemo } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useFlow } from '../../common';
import { Eyebrow } from '../eyebrow';
import { createManagerFlow, planOf, type Manufacturer } from './manager-flow';
import { ManufacturerRow } from './manufacturer-row';
import { changeCount, NameToKeepCard, PlanCard } from './plan-cards';

export interface ManufacturerManagerProps {
  readonly storeId: number;
  readonly menuId: number;
  readonly onClose: () => void;
  /** After every save that ran, also one in which products failed: the menu's products as they stand now. */
  readonly onSaved: (products: ProductDetail[]) => void;
}

const MODES = [
  { value: 'rename', label: 'Rename several' },
  { value: 'combine', label: 'Combine duplicates' },
] as const;

const INSTRUCTIONS = {
  rename: 'Type a new name beside every manufacturer you want to change.',
  combine: 'Select two or more duplicate names, then enter the one name to keep.',
};

const keyOf = (group: Manufacturer) => group.key;

/** Renames and combines the manufacturers of one menu in one save. It is open for as long as it is mounted. */
export function ManufacturerManager({ storeId, menuId, onClose, onSaved }: ManufacturerManagerProps) {
  const { isWide, gutter } = useLayout();
  const [flow, state] = useFlow(createManagerFlow);
  useEffect(() => flow.followMenu(menuId), [flow, menuId]);
  const { groups, search, mode, loading, saving, status } = state;

  const visibleGroups = useMemo(() => {
    const wanted = search.trim().toLowerCase();
    return groups.filter(({ name }) => name.toLowerCase().includes(wanted));
  }, [groups, search]);
  const renderItem = useCallback((group: Manufacturer) => <ManufacturerRow flow={flow} group={group} />, [flow]);
  const plan = planOf(state);
  const cards = (
    <Stack gap="md" style={!isWide && styles.belowRows}>
      {mode === 'combine' && <NameToKeepCard flow={flow} state={state} />}
      <PlanCard flow={flow} state={state} plan={plan} />
    </Stack>
  );

  return (
    <Sheet
      visible
      width="full"
      scroll={false}
      eyebrow={<Eyebrow tone="primary">PRODUCT CATALOG</Eyebrow>}
      title="Manage manufacturers"
      subtitle="Clean up several names in one save. Inactive products are included."
      onClose={saving ? undefined : onClose}
      closeLabel={null}
      actions={
        <IconButton icon="close" tone="muted" label="Close manufacturer manager" disabled={saving} onPress={onClose} />
      }
      footer={
        <>
          {status ? (
            <Text variant="label" tone="muted" role="status" aria-live="polite">
              {status}
            </Text>
          ) : null}
          <Notice kind="error" message={state.error} />
          <Row>
            <Button large variant="secondary" label="Close" disabled={saving} onPress={onClose} />
            <Button
              large
              aria-label="Save manufacturer changes"
              label={saving ? status || 'Saving…' : `Save ${changeCount(plan.length)}`}
              disabled={saving || loading || plan.length === 0}
              onPress={() => void flow.save(storeId, menuId, onSaved)}
              style={styles.fill}
            />
          </Row>
        </>
      }
    >
      <Segmented options={MODES} value={mode} disabled={saving} onChange={flow.setMode} />
      <Row grow gap="lg" align="stretch" style={[styles.panes, { marginBottom: -gutter }]}>
        <Stack grow gap="md">
          <Text tone="muted">{INSTRUCTIONS[mode]}</Text>
          <SearchField label="Search manufacturers" editable={!saving} value={search} onChangeText={flow.setSearch} />
          <VirtualList
            items={loading ? [] : visibleGroups}
            keyOf={keyOf}
            renderItem={renderItem}
            separator="sm"
            empty={loading ? <BusyState /> : <EmptyState icon="search" title="No manufacturers match your search." />}
            footer={isWide ? null : cards}
          />
        </Stack>
        {isWide && (
          <ScrollView {...FORM_SCROLLING} style={styles.side}>
            {cards}
          </ScrollView>
        )}
      </Row>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  panes: { minHeight: 0 },
  side: { width: sizes.sidePane, flexGrow: 0 },
  belowRows: { paddingVertical: space.md },
});
