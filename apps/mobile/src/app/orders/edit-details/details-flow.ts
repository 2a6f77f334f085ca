import type { OrderTypeRecord, TableRecord } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage, statedNumber, textOf } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { PlaceAddress } from '@brivel/guests';
import { isPosDeliveryOrderType } from '@brivel/payments';
import { type CheckoutFieldSource, DELIVERY_ADDRESS_FIELD_NAMES, type SavedCheckoutRow } from '@brivel/sale-rules';
import { orderManagementRepository as repository } from '../load-and-save';
import { buildCheckoutInitialValues, type CheckoutTexts } from './checkout-texts';
import { formFieldsOf, formIssueOf, orderTypeIdOf, orderTypeLabelOf, rowsToSave } from './details-form';

export interface OrderCheckoutFieldsModalProps {
  readonly visible: boolean;
  readonly orderId: number;
  readonly storeId?: number | null;
  readonly currentOrderType?: string | null;
  readonly currentOrderTypeId?: number | null;
  readonly currentTableNumber?: string | number | null;
  readonly existingRows?: readonly SavedCheckoutRow[] | null;
  readonly busy: boolean;
  readonly onClose: () => void;
  /** Runs the save as the order's one action, and closes the sheet. Fails with it. Every caller in the app has it. */
  readonly onSubmit?: (save: () => Promise<void>) => Promise<void>;
  /** Reloads the order, for a caller that leaves the rest to this sheet. */
  readonly onSaved?: () => Promise<unknown> | void;
  readonly setMessage: (message: string | null) => void;
}

export interface DetailsState {
  readonly orderTypes: readonly OrderTypeRecord[];
  readonly tables: readonly TableRecord[];
  readonly orderTypeId: number | null;
  /** Empty for "None". */
  readonly table: string;
  readonly fields: readonly CheckoutFieldSource[];
  /** False when the fields are only what is known without the service. */
  readonly isFormKnown: boolean;
  readonly values: CheckoutTexts;
  readonly loading: boolean;
  readonly saving: boolean;
  /** A picked address is being looked up: a save would miss it. */
  readonly addressBusy: boolean;
  /** Also in the caller's message line, which this sheet covers. */
  readonly failure: string | null;
}

const SAVED = 'Order details updated.';
const SAVE_FAILED = 'Failed to save order details.';

const NO_FORM = { fields: [], isFormKnown: false, values: {}, loading: false, addressBusy: false, failure: null };

const chosenType = (state: DetailsState) => state.orderTypes.find((type) => orderTypeIdOf(type) === state.orderTypeId);

export const issueOf = (state: DetailsState): string | null =>
  formIssueOf(state.fields, state.values, chosenType(state));

export function canSave(state: DetailsState, { busy, storeId }: OrderCheckoutFieldsModalProps): boolean {
  return Boolean(storeId) && !busy && !state.saving && !state.loading && !state.addressBusy && !issueOf(state);
}

/** The service takes a table's number only: neither "Patio 1" nor none. */
export function keptTableOf({ table }: DetailsState, { currentTableNumber }: OrderCheckoutFieldsModalProps) {
  const saved = textOf(currentTableNumber);
  if (table === saved || statedNumber(table) !== null) return null;
  const kept = saved ? `The order keeps table ${saved}` : 'The table stays as it is';
  return table.trim() ? `${kept}: only a table with a plain number can be set.` : `${kept} until it gets another.`;
}

export function createDetailsFlow(host: () => OrderCheckoutFieldsModalProps) {
  const { getState, setState, subscribe } = createStore<DetailsState>({
    ...NO_FORM,
    orderTypes: [],
    tables: [],
    orderTypeId: null,
    table: textOf(host().currentTableNumber),
    saving: false,
  });
  const openings = createLatest();
  const fieldLoads = createLatest();

  function report(failure: string | null): void {
    setState({ failure });
    host().setMessage(failure);
  }

  /** The type that the order has now, by its id or else its name. */
  function savedTypeId(orderTypes: readonly OrderTypeRecord[]): number | null {
    const { currentOrderTypeId, currentOrderType } = host();
    const named = orderTypes.find((type) => orderTypeLabelOf(type) === currentOrderType);
    return currentOrderTypeId || (named && orderTypeIdOf(named)) || null;
  }

  /** Every order type starts again from the order's saved rows. */
  async function loadForm(orderTypeId: number | null): Promise<void> {
    const isCurrent = fieldLoads.begin();
    setState(orderTypeId ? { orderTypeId, loading: true } : { ...NO_FORM, orderTypeId });
    if (!orderTypeId) return;
    // Without its fields the type and the table can still be changed; every saved row is then kept.
    const loaded = await repository.fetchCheckoutFields(orderTypeId).catch(() => null);
    if (!isCurrent()) return;
    const orderType = chosenType(getState());
    const fields = formFieldsOf(loaded, orderType, isPosDeliveryOrderType(orderType ?? host().currentOrderType));
    const values = buildCheckoutInitialValues(fields, host().existingRows);
    setState({ fields, values, isFormKnown: loaded !== null, loading: false });
  }

  async function load(storeId: number): Promise<void> {
    const isCurrent = openings.begin();
    setState({ loading: true, orderTypes: [], orderTypeId: null });
    try {
      // A list that can't be read offers no choice, and the order keeps what it has.
      const [types, tables] = await Promise.all([
        repository.fetchOrderTypes(storeId).catch(() => null),
        repository.fetchTables().catch(() => null),
      ]);
      if (!isCurrent()) return;
      const orderTypes = (types ?? []).filter((type) => type.active !== false);
      setState({ orderTypes, tables: [...(tables ?? [])] });
      await loadForm(savedTypeId(orderTypes) ?? (orderTypes.map(orderTypeIdOf)[0] || null));
    } catch (error) {
      if (!isCurrent()) return;
      setState({ loading: false });
      report(errorMessage(error, 'Failed to load order details.'));
    }
  }

  /** For as long as the sheet is shown. The chosen table outlasts it. */
  function open(storeId: number): Stop {
    void load(storeId);
    return () => {
      openings.cancel();
      fieldLoads.cancel();
      setState(NO_FORM);
    };
  }

  async function saveHere(send: () => Promise<void>): Promise<void> {
    const { setMessage, onClose, onSaved } = host();
    await send().catch((error: unknown) => {
      setMessage(errorMessage(error, SAVE_FAILED));
      throw error;
    });
    setMessage(SAVED);
    onClose();
    await onSaved?.();
  }

  async function save(): Promise<void> {
    const state = getState();
    if (!canSave(state, host())) return;
    const { orderId, currentOrderTypeId, currentTableNumber, existingRows, onSubmit = saveHere } = host();
    const { orderTypeId } = state;
    const tableNumber = statedNumber(state.table);
    const formerTypeId = savedTypeId(state.orderTypes);
    const rows = rowsToSave({
      ...state,
      existingRows: existingRows ?? [],
      replacesForm: state.isFormKnown && formerTypeId !== null && formerTypeId !== orderTypeId,
      changesTable: tableNumber !== null && tableNumber !== statedNumber(currentTableNumber),
    });

    const keptTable = keptTableOf(state, host());
    setState({ saving: true, failure: null });
    try {
      await onSubmit(async () => {
        if (orderTypeId && orderTypeId !== currentOrderTypeId) await repository.updateOrderType(orderId, orderTypeId);
        await repository.updateCheckoutData(orderId, rows);
        if (tableNumber !== null) await repository.updateTableNumber(orderId, tableNumber);
      });
      if (keptTable) host().setMessage(`${SAVED} ${keptTable}`);
    } catch (error) {
      setState({ failure: errorMessage(error, SAVE_FAILED) });
    }
    setState({ saving: false });
  }

  const fill = (texts: CheckoutTexts) => setState({ values: { ...getState().values, ...texts } });

  return {
    getState,
    subscribe,
    open,
    save,
    chooseOrderType(orderTypeId: number) {
      if (orderTypeId !== getState().orderTypeId) void loadForm(orderTypeId || null);
    },
    chooseTable: (table: string) => setState({ table }),
    setAddressBusy: (addressBusy: boolean) => setState({ addressBusy }),
    type(name: string, text: string) {
      // The coordinates were those of the address as it stood: the driver would be sent there.
      const moves = DELIVERY_ADDRESS_FIELD_NAMES.includes(name) && getState().values[name] !== text;
      fill({ [name]: text, ...(moves && { 'Delivery Latitude': '', 'Delivery Longitude': '' }) });
    },
    pickAddress: (address: PlaceAddress) =>
      fill({
        'Delivery Street': address.street,
        'Delivery City': address.city,
        'Delivery State': address.state,
        'Delivery Postal Code': address.postalCode,
        'Delivery Latitude': address.latitude,
        'Delivery Longitude': address.longitude,
      }),
  };
}
