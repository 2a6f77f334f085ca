/*
 * Draws the header buttons and the controls above the order list. Each part takes the pieces of
 * state it needs from the one shared flow through useStore and answers presses by calling that
 * flow, so none of them keeps state of its own. ListControls arranges the parts by the room there
 * is: side by side on a split screen, else one below the other.
 */
import { useStore } from '@brivel/core';
import {
  Button,
  Chip,
  ChipRow,
  Row,
  SearchField,
  Segmented,
  space,
  Stack,
  Text,
  useLayout,
  useTypingIn,
} from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { dateText } from '../order-times';
import type { OrderListFlow } from './list-flow';
import type { OrdersTab } from './list-state';

export interface ListProps {
  readonly flow: OrderListFlow;
}

export function HeaderActions({ flow }: ListProps) {
  const managing = useStore(flow, (state) => state.managing);
  const refreshing = useStore(flow, (state) => state.refreshing);
  // The rights are read straight from the flow, without useStore, because they are settled when
  // the flow is created and don't change during its life.
  return (
    <>
      {flow.rights.mayMerge && (
        <Button variant="secondary" label={managing ? 'Done' : 'Manage'} onPress={flow.toggleManaging} />
      )}
      <Button variant="secondary" icon="sync" label="Refresh" busy={refreshing} onPress={() => void flow.refresh()} />
    </>
  );
}

function DayRow({ flow }: ListProps) {
  const day = useStore(flow, (state) => state.day);
  // Asked at every change of the list, so that a register left on overnight can go on to the new day.
  const isToday = useStore(flow, (state) => state.day === flow.today());
  // "as const" keeps the variant a literal type instead of widening it to string. The styles are
  // declared at the end of the module, which works because they are read only when a row renders.
  const button = { variant: 'secondary', style: styles.step } as const;
  // "Next" is disabled on today, and stepDay also caps the day at today, so a late press can't
  // reach tomorrow.
  return (
    <Row>
      <Button {...button} label="Prev" onPress={() => void flow.stepDay(-1)} />
      <Text variant="strong" align="center" style={styles.day}>
        {dateText(day)}
      </Text>
      <Button {...button} label="Next" disabled={isToday} onPress={() => void flow.stepDay(1)} />
      {!isToday && <Button {...button} label="Today" onPress={() => void flow.showToday()} />}
    </Row>
  );
}

function TypeChips({ flow }: ListProps) {
  const types = useStore(flow, (state) => state.types);
  const typeId = useStore(flow, (state) => state.typeId);
  // The list is empty before the types arrive, when the store has none and when reading them
  // failed; in each case there is nothing to filter by.
  if (types.length === 0) return null;
  // A null id stands for no filter. It is also the flow's first typeId, so "All types" starts out
  // selected.
  return (
    <ChipRow role="radiogroup" aria-label="Order type">
      {[{ id: null, label: 'All types' }, ...types].map(({ id, label }) => (
        <Chip key={id ?? 'all'} label={label} selected={id === typeId} onPress={() => flow.setType(id)} />
      ))}
    </ChipRow>
  );
}

function Search({ flow }: ListProps) {
  const search = useStore(flow, (state) => state.search);
  return (
    <SearchField
      label="Search orders"
      placeholder="Search by order # or customer..."
      value={search}
      onChangeText={flow.setSearch}
    />
  );
}

function SelectionBar({ flow }: ListProps) {
  // Null hides the bar outside managing, while a count of 0 keeps it in place with its buttons
  // disabled. Merging needs two orders, deleting only one.
  const count = useStore(flow, ({ managing, selected }) => (managing ? selected.length : null));
  if (count === null) return null;
  return (
    <Row>
      <Text variant="strong" style={styles.fill}>{`${count} selected`}</Text>
      <Button icon="merge" label="Merge" disabled={count < 2} onPress={() => void flow.mergeSelected()} />
      {flow.rights.mayDelete && (
        <Button variant="danger" label="Delete" disabled={count === 0} onPress={() => void flow.deleteSelected()} />
      )}
    </Row>
  );
}

function Tabs({ flow }: ListProps) {
  const tab = useStore(flow, (state) => state.tab);
  const orders = useStore(flow, (state) => state.orders);
  // Counts the whole list, not just what a search or type filter leaves. An unknown list shows a
  // dash, so "Paid (–)" after a failed load differs from "Paid (0)" on a day without paid orders.
  const option = (value: OrdersTab, name: string) => ({ value, label: `${name} (${orders[value]?.length ?? '–'})` });
  const options = [option('saved', 'Saved'), option('paid', 'Paid')];
  if (flow.rights.seesDeleted) options.push(option('deleted', 'Deleted'));
  return <Segmented aria-label="Order status" options={options} value={tab} onChange={flow.setTab} />;
}

export function ListControls({ flow }: ListProps) {
  const { isSplit, isShort } = useLayout();
  // On a phone's side each row more is an order less.
  const isLow = isSplit && isShort;
  // Above its keyboard, these two rows would leave no room for what the search finds.
  const isTyping = useTypingIn('screen') && !isSplit;
  // On a low split screen, search and tabs share one row, so the selection bar moves out from
  // between them to a row of its own below.
  return (
    <Stack gap="sm">
      {!isTyping && (
        <View style={isSplit ? styles.beside : styles.below}>
          <DayRow flow={flow} />
          <View style={isSplit && styles.fill}>
            <TypeChips flow={flow} />
          </View>
        </View>
      )}
      <View style={isLow ? styles.beside : styles.below}>
        <View style={isLow && styles.fill}>
          <Search flow={flow} />
        </View>
        {!isLow && <SelectionBar flow={flow} />}
        <View style={isLow && styles.fill}>
          <Tabs flow={flow} />
        </View>
      </View>
      {isLow && <SelectionBar flow={flow} />}
    </Stack>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  beside: { flexDirection: 'row', alignItems: 'center', gap: space.lg },
  below: { gap: space.sm },
  step: { paddingHorizontal: space.md },
  // As wide on every day, so that "Next" stays under the finger.
  day: { width: 112 },
});
