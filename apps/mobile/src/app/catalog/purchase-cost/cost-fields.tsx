/*
 * Provides the three groups of inputs that edit a purchase-cost draft: the amount, the quantity
 * and the invoice details. The groups keep no typed values of their own; they read the flow's
 * draft and send back patches, so a choice in one group can change another, as the price basis
 * does with the amount's label. Numbers stay as typed text here, and the flow turns the draft into
 * details when it previews or saves. Some fields appear only for certain purchase units.
 */
import { PURCHASE_UNITS, purchaseNeedsYield, type PurchaseCostDraft } from '@brivel/cannabis';
import { Checkbox, Stack, Text, TextField } from '@brivel/ui';
import { useState } from 'react';
import { RadioList, type RadioOption } from '../radio-list';
import { Suggestions } from '../suggestions';
import { useManufacturers } from '../use-manufacturers';
import { Disclosure } from './disclosure';
import type { PurchaseCostFlow, PurchaseCostState } from './purchase-cost-flow';

/**
 * The same three props go to each group. `busy` is passed apart from the state because the host
 * can lock the form for reasons the flow doesn't know.
 */
export interface CostFormProps {
  readonly flow: PurchaseCostFlow;
  readonly state: PurchaseCostState;
  readonly busy: boolean;
}

/**
 * The draft fields bound to a text input. The three left out are set by a checkbox or a radio list
 * instead.
 */
type TypedField = Exclude<keyof PurchaseCostDraft, 'noCharge' | 'priceBasis' | 'purchaseUnit'>;

/**
 * The input mode only suggests a keyboard and rejects nothing, so letters can still reach the
 * draft.
 */
const NUMBER = { inputMode: 'decimal', maxLength: 24 } as const;
const LINE = { maxLength: 160 };
const PRICE_BASES: readonly RadioOption<PurchaseCostDraft['priceBasis']>[] = [
  { value: 'TOTAL', label: 'Entire purchase' },
  { value: 'PER_UNIT', label: 'Each purchased unit' },
];

/**
 * Ties one draft field to a text input. Each keystroke sends a patch with that field alone, such
 * as `{ fees: '12.5' }`, and the flow merges it into the rest of the draft.
 */
function bound({ flow, state, busy }: CostFormProps, field: TypedField) {
  return { value: state.draft[field], editable: !busy, onChangeText: (text: string) => flow.change({ [field]: text }) };
}

/**
 * A batch received at no charge locks the amount. The `editable` given last on the field overrides
 * the one from `bound`, so it must stay after that spread.
 */
export function AmountFields(form: CostFormProps) {
  const { priceBasis, noCharge } = form.state.draft;
  // The basis is chosen in the invoice group, which may be folded away, so this label and hint are
  // what tell the user which price is meant.
  const isTotal = priceBasis === 'TOTAL';
  return (
    <Stack gap="xs">
      <TextField
        {...NUMBER}
        {...bound(form, 'amount')}
        large
        label={isTotal ? 'Purchase amount (USD)' : 'Price per purchased unit / case (USD)'}
        hint={
          isTotal
            ? 'Total for the original purchase, before any adjustments below.'
            : 'Amount paid for each purchased unit or case.'
        }
        prefix="$"
        placeholder="0.00"
        editable={!form.busy && !noCharge}
      />
      <Checkbox
        label="This batch was received at no charge"
        checked={noCharge}
        disabled={form.busy}
        onChange={form.flow.setNoCharge}
      />
    </Stack>
  );
}

/**
 * Asks for a quantity and its unit, then for whatever else the unit calls for: a case needs its
 * number of items, and some pairs of purchase and sale units need the sellable quantity. Changing
 * the unit hides a field without clearing it, so its text is still in the draft.
 */
export function QuantityFields(form: CostFormProps) {
  const { flow, state, busy } = form;
  const { purchaseUnit } = state.draft;
  // Undefined until the view has loaded. The sellable quantity isn't asked for before then, since
  // whether it's needed depends on this unit.
  const saleUnit = state.view?.saleUnit;
  const [unitsOpen, setUnitsOpen] = useState(false);
  return (
    <Stack gap="md">
      <TextField {...NUMBER} {...bound(form, 'quantity')} label="Quantity purchased" />
      <Stack gap="xs">
        <Text variant="label">Purchased by</Text>
        <Disclosure
          title={PURCHASE_UNITS.find(({ value }) => value === purchaseUnit)?.label ?? purchaseUnit}
          aria-label="Change purchase unit"
          open={unitsOpen}
          disabled={busy}
          onToggle={setUnitsOpen}
        >
          <RadioList
            label="Purchased by"
            options={PURCHASE_UNITS}
            value={purchaseUnit}
            disabled={busy}
            onChange={(unit) => {
              // Picking a unit also folds the list, whose title then names the new unit.
              flow.change({ purchaseUnit: unit });
              setUnitsOpen(false);
            }}
          />
        </Disclosure>
        <Hint>Use the original quantity received, even if some has already sold.</Hint>
      </Stack>
      {purchaseUnit === 'CASE' && <TextField {...NUMBER} {...bound(form, 'unitsPerCase')} label="Items per case" />}
      {saleUnit !== undefined && purchaseNeedsYield(purchaseUnit, saleUnit) && (
        <TextField
          {...NUMBER}
          {...bound(form, 'sellableQuantity')}
          label={`Sellable quantity from this purchase (${saleUnit.toLowerCase()})`}
        />
      )}
      {purchaseUnit === 'LB' && (
        <Hint>One pound is 453.59237 g. Choose grams if your invoice lists a different received weight.</Hint>
      )}
    </Stack>
  );
}

/**
 * Whether this group is open is part of the flow's state rather than local, because the flow opens
 * it itself for a cost priced by the unit.
 */
export function InvoiceFields({ menuId, ...form }: CostFormProps & { readonly menuId: number | null }) {
  const { flow, state, busy } = form;
  const { manufacturers } = useManufacturers(menuId);
  // Used to narrow the manufacturers by any part of the name, ignoring case: "gre" finds
  // "Evergreen". An empty vendor matches all of them, so the full list is offered at first.
  // Picking a name only fills in the text, and a name that isn't listed is accepted too.
  const typed = state.draft.vendor.trim().toLowerCase();
  return (
    <Disclosure
      title="Invoice & purchase details"
      open={state.invoiceOpen}
      disabled={busy}
      onToggle={flow.setInvoiceOpen}
    >
      <Stack gap="xs">
        <Text variant="label">Amount covers</Text>
        <RadioList
          label="Amount covers"
          options={PRICE_BASES}
          value={state.draft.priceBasis}
          disabled={busy}
          onChange={(priceBasis) => flow.change({ priceBasis })}
        />
      </Stack>
      <TextField {...NUMBER} {...bound(form, 'fees')} prefix="$" label="Additional cost for this batch (USD)" />
      <TextField {...NUMBER} {...bound(form, 'discount')} prefix="$" label="Supplier discount for this batch (USD)" />
      <TextField
        {...LINE}
        {...bound(form, 'vendor')}
        label="Vendor (optional)"
        hint="Choose an existing manufacturer or type a new vendor name."
      />
      <Suggestions
        names={manufacturers
          .filter(({ name }) => name.toLowerCase().includes(typed))
          .map(({ name }) => ({ name, spoken: `Use vendor ${name}` }))}
        disabled={busy}
        onPick={(vendor) => flow.change({ vendor })}
      />
      <TextField {...LINE} {...bound(form, 'invoiceReference')} label="Invoice / receipt reference (optional)" />
      <TextField {...LINE} {...bound(form, 'purchasedOn')} label="Purchase date YYYY-MM-DD (optional)" />
      <TextField {...bound(form, 'notes')} multiline maxLength={500} label="Notes (optional)" />
      <Hint>Add only this batch’s allocated fees, freight or taxes.</Hint>
    </Disclosure>
  );
}

function Hint({ children }: { readonly children: string }) {
  return (
    <Text variant="caption" tone="muted">
      {children}
    </Text>
  );
}
