import { useStore } from '@brivel/core';
import type { RldLookupKind, RldOrderLookup } from '@brivel/regulator';
import { plainMoney, Segmented, TextField, type SegmentedOption } from '@brivel/ui';
import { ActionButton, CardSection, ErrorText, SummaryGrid, SummaryItem } from './card-blocks';

const KINDS: readonly SegmentedOption<RldLookupKind>[] = [
  { value: 'ticket', label: 'Ticket ID' },
  { value: 'order', label: 'Order number' },
  { value: 'internal', label: 'Request ID' },
];

const FIELD_LABELS = { ticket: 'RLD ticket ID', order: 'RLD order number', internal: 'RLD internal request ID' };

export function OrderLookupSection({ lookup }: { readonly lookup: RldOrderLookup }) {
  const { lookupKind, lookupText, lookupBusy, lookupError, lookupResult: ticket } = useStore(lookup, (state) => state);
  const look = () => void lookup.lookupOrder();
  return (
    <CardSection
      title="RLD order lookup"
      text="Find a submitted dispense directly in RLD for reconciliation and support."
    >
      <Segmented
        uneven
        kind="radios"
        aria-label="Look up by"
        options={KINDS}
        value={lookupKind}
        onChange={lookup.chooseKind}
      />
      <TextField
        label={FIELD_LABELS[lookupKind]}
        inputMode={lookupKind === 'ticket' ? 'numeric' : 'text'}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        value={lookupText}
        onChangeText={lookup.type}
        onSubmit={look}
      />
      <ActionButton
        label="Look up RLD order"
        busy={lookupBusy}
        busyLabel="Looking up…"
        disabled={!lookupText.trim()}
        onPress={look}
      />
      <ErrorText message={lookupError} />
      {ticket && (
        <SummaryGrid>
          <SummaryItem label="Ticket" value={ticket.retailDispenseTicketId} />
          <SummaryItem label="Order" value={ticket.orderNumber || '—'} />
          <SummaryItem label="Status" value={ticket.ticketStatus || 'Unknown'} />
          <SummaryItem label="Room" value={ticket.roomType || 'Unknown'} />
          <SummaryItem label="Source" value={ticket.orderSource || 'Unknown'} />
          <SummaryItem
            label="Grand total"
            value={ticket.grandTotalAmount === null ? '—' : plainMoney(ticket.grandTotalAmount)}
          />
          <SummaryItem wide label="Items" value={ticket.totalItems} />
        </SummaryGrid>
      )}
    </CardSection>
  );
}
