/*
 * Offers the store's order types as pills in a titled panel and reports the id of the one pressed.
 * It keeps no choice of its own: the highlighted pill follows `selectedOrderTypeId`.
 */
import { Panel } from '@brivel/ui';
import { PillChoices, type PillChoicesProps } from './pill-choices';

export interface OrderTypeSelectorProps {
  readonly orderTypes: PillChoicesProps['choices'];
  readonly selectedOrderTypeId: number | null;
  readonly onSelect: (orderTypeId: number) => unknown;
}

export function OrderTypeSelector({ orderTypes, selectedOrderTypeId, onSelect }: OrderTypeSelectorProps) {
  return (
    <Panel title="Order Type" subtitle="Pulled from the existing store order-type mapping">
      <PillChoices choices={orderTypes} selectedId={selectedOrderTypeId} onSelect={onSelect} />
    </Panel>
  );
}
