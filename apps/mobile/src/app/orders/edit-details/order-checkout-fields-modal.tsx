/*
 * Draws the sheet in which a saved order's type, table and customer details are edited. State
 * lives in the details flow: the sheet shows what the flow holds and sends presses and typing back
 * to it. canSave and issueOf judge that state for the footer. The flow is opened by an effect once
 * the sheet is visible and a store is known.
 */
import { nativePlacesClient } from '@brivel/guests';
import { GoogleAddressSearch } from '@brivel/guests/views';
import { checkoutFieldName, DELIVERY_ADDRESS_FIELD_NAMES } from '@brivel/sale-rules';
import { Chip, Notice, Sheet, Spinner, Text } from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { SheetButtons } from '../../payments';
import { useHostedFlow } from '../use-hosted-flow';
import { canSave, createDetailsFlow, issueOf, keptTableOf, type OrderCheckoutFieldsModalProps } from './details-flow';
import { hasAddress, orderTypeIdOf, orderTypeLabelOf, tableValueOf } from './details-form';
import { ChipGroup, FieldEditor } from './field-editor';

/** Changes a saved order's type, its table, and what its checkout form asks of the customer. */
export function OrderCheckoutFieldsModal(props: OrderCheckoutFieldsModalProps) {
  const { visible, storeId, onClose } = props;
  const [flow, state] = useHostedFlow(createDetailsFlow, props);
  // A layout effect runs before the screen is painted, so the flow is opened before the first
  // frame shows. What flow.open returns becomes the cleanup, which runs when the sheet hides, the
  // store changes or the modal unmounts.
  useLayoutEffect(() => (visible && storeId ? flow.open(storeId) : undefined), [flow, visible, storeId]);
  // This return has to stay below the hooks, since React needs them to run in the same order on
  // each render.
  if (!visible) return null;

  const { values, loading, saving } = state;
  const locked = props.busy || saving;
  // A field with an empty name is dropped, because values are stored and looked up by name.
  const fields = state.fields.filter(checkoutFieldName);
  const keptTable = state.tables.length > 0 && keptTableOf(state, props);
  const save = () => void flow.save();
  // An issue is held back while loading, but a failure still shows. When there are both, the issue
  // wins.
  const footer = (
    <>
      <Notice kind="error" message={(loading ? null : issueOf(state)) ?? state.failure} />
      <SheetButtons
        other={{ label: 'Cancel', disabled: saving, onPress: onClose }}
        main={{ label: saving ? 'Saving...' : 'Save', disabled: !canSave(state, props), onPress: save }}
      />
    </>
  );
  if (!storeId) {
    return (
      <Sheet visible title="Order Details" onClose={onClose} footer={footer}>
        <Text tone="muted">Store context is required before editing order details.</Text>
      </Sheet>
    );
  }
  return (
    <Sheet visible tall title="Order Details" actions={loading && <Spinner />} onClose={onClose} footer={footer}>
      <ChipGroup label="Order type">
        {state.orderTypes.map((type) => (
          <Chip
            key={orderTypeIdOf(type)}
            label={orderTypeLabelOf(type)}
            selected={orderTypeIdOf(type) === state.orderTypeId}
            onPress={() => flow.chooseOrderType(orderTypeIdOf(type))}
          />
        ))}
      </ChipGroup>
      {state.tables.length > 0 && (
        <ChipGroup label="Table">
          <Chip label="None" selected={!state.table.trim()} onPress={() => flow.chooseTable('')} />
          {state.tables.map((table) => (
            <Chip
              key={table.id}
              label={`Table ${tableValueOf(table)}`}
              selected={state.table === tableValueOf(table)}
              onPress={() => flow.chooseTable(tableValueOf(table))}
            />
          ))}
        </ChipGroup>
      )}
      {keptTable && <Text tone="muted">{keptTable}</Text>}
      {fields.length === 0 && !loading && (
        <Text tone="muted">No customer detail fields configured for this order type.</Text>
      )}
      {hasAddress(fields) && (
        <GoogleAddressSearch
          client={nativePlacesClient()}
          disabled={locked}
          address={JSON.stringify(DELIVERY_ADDRESS_FIELD_NAMES.map((name) => values[name]))}
          onBusyChange={flow.setAddressBusy}
          onSelect={flow.pickAddress}
        />
      )}
      {fields.map((field, position) => {
        // The position in the key tells two fields of one name apart, as in "0 Phone" and "3
        // Phone"; both still share one entry in values.
        const name = checkoutFieldName(field);
        return (
          <FieldEditor
            key={`${position} ${name}`}
            field={field}
            text={values[name] ?? ''}
            locked={locked}
            loading={loading}
            onChange={(text) => flow.type(name, text)}
            onSubmit={save}
          />
        );
      })}
    </Sheet>
  );
}
