import { cashierApi } from '@brivel/api';
import { mapGuest } from '@brivel/catalog';
import { authStore, createLatest, createStore, tell } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import {
  buildGuestCrmPayload,
  dateInputToUtcMs,
  emptyGuestCrmForm,
  formFromGuest,
  getGuestOtherInfo,
  guestCrmRepository,
  isSamePerson,
  normalizeUsPhone,
  setPendingGuestForPos,
  setPendingGuestUpdateForPos,
  validateGuestCrmForm,
  type GuestCrmForm,
  type GuestCrmPayload,
} from '@brivel/guests';
import type { GuestRecord } from '@brivel/records';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui';
import type { AddGuestParams } from '../../common';
import type { GuestNavigation } from '../frame/guest-navigation';
import { createScreenLife } from '../frame/screen-life';
import { confirmGuestDeletion, deleteGuest, fetchBusinessType, fetchGuest, isGuest, savedGuests } from '../guest-book';
import { formWithCard, verificationFailure, verifiedCardFields } from './medical-card';
import { createGuest } from './new-guest';
import { applyScannerParams } from './scanned-values';

export interface GuestFormState {
  readonly form: GuestCrmForm;
  /** The settings' word, else the sign-in's; null while neither has one. */
  readonly businessType: string | null;
  readonly message: string;
  readonly loading: boolean;
  readonly saving: boolean;
  readonly addressBusy: boolean;
  readonly deleting: boolean;
  readonly verifying: boolean;
}

export const isLocked = ({ saving, deleting, addressBusy }: GuestFormState) => saving || deleting || addressBusy;

/** What can't be read would be saved as no expiry, in place of the one on file. A card without one never expires. */
function mistypedExpiry({ driverLicenseExp, customerType, mmjStateIDExp }: GuestCrmForm): string | null {
  const isMistyped = (typed: string) => typed.trim() !== '' && dateInputToUtcMs(typed) === null;
  if (isMistyped(driverLicenseExp)) return 'Enter the driver license expiration as YYYY-MM-DD.';
  return customerType === 'Medical' && isMistyped(mmjStateIDExp) ? 'Enter the MMJ expiration as YYYY-MM-DD.' : null;
}

function changedFields(before: Partial<GuestCrmForm>, form: GuestCrmForm) {
  const known = new Map(Object.entries(before));
  return Object.entries(form).filter(([field, value]) => value !== known.get(field));
}

/** A guest as the service should have them now, when they can't be read again. */
function withPayload(loaded: GuestRecord, payload: GuestCrmPayload): GuestRecord {
  const userOtherInfoModel = { ...getGuestOtherInfo(loaded), ...payload.userOtherInfoModel };
  return { ...loaded, ...payload, id: loaded.id, userOtherInfoModel };
}

/** Adds a guest, or edits the one that `opened` names. */
export function createGuestFormFlow(opened: AddGuestParams, go: GuestNavigation) {
  const { guestId } = opened;
  const isEditing = guestId !== undefined;
  const { getState, setState, subscribe } = createStore<GuestFormState>({
    form: applyScannerParams(emptyGuestCrmForm(), opened),
    businessType: authStore.getState().businessType || null,
    message: '',
    loading: isEditing,
    saving: false,
    addressBusy: false,
    deleting: false,
    verifying: false,
  });
  const life = createScreenLife();
  const { isCurrent } = life;
  const loads = createLatest();
  let params = opened;
  /** The edited guest, as the service had them. */
  let loaded: GuestRecord | null = null;
  /** What a failed load leaves on the screen, where it can be filled in. */
  const unfilled = getState().form;
  /** Also what was typed back since: a save without an answer may have been carried out. */
  const editedFields = new Set<string>();
  /** The guest that this form has created. Saving again changes them, until someone else is typed or scanned over them. */
  let created: { readonly id: number; readonly form: GuestCrmForm } | null = null;

  async function load(id: number): Promise<void> {
    const isNewest = loads.begin();
    // The banner has one sentence for every failure.
    const guest = await fetchGuest(id).catch(() => null);
    if (!isNewest() || !life.isShown()) return;
    if (guest && isCurrent()) {
      const typed = loaded ? [] : changedFields(unfilled, getState().form);
      loaded = guest;
      setState({
        form: { ...applyScannerParams(formFromGuest(guest), params), ...Object.fromEntries(typed) },
        message: '',
      });
    }
    setState({ loading: false, ...(!guest && { message: 'Could not load guest details.' }) });
  }

  function start(): Stop {
    const close = life.open();
    void fetchBusinessType().then((businessType) => {
      if (businessType && life.isShown()) setState({ businessType });
    });
    if (isEditing) void load(guestId);
    return close;
  }

  /** The route's parameters, whenever they change. */
  function receive(next: AddGuestParams): void {
    if (next === params) return;
    params = next;
    if (isEditing) void load(guestId);
    else if (params.returnToPos) setState({ form: applyScannerParams(getState().form, params) });
  }

  async function verifyMedicalId(): Promise<void> {
    const { storeId } = authStore.getState();
    const cardId = getState().form.mmjStateIDNumber.trim();
    if (getState().verifying) return;
    if (!storeId) return setState({ message: 'No store selected.' });
    if (!cardId) return setState({ message: 'Enter a medical ID before lookup.' });
    setState({ verifying: true, message: '' });
    const isWanted = () => isCurrent() && getState().form.mmjStateIDNumber.trim() === cardId;
    try {
      const card = await guestCrmRepository.lookupCannabisMedicalCard(cardId, storeId);
      if (!isWanted()) return;
      setState({ form: formWithCard(getState().form, card) });
      void tell('DAV2I', 'Medical ID validation completed.');
    } catch (error) {
      if (isWanted()) setState({ message: verificationFailure(error) });
    } finally {
      setState({ verifying: false });
    }
  }

  /** What was changed in the form, on what the service has now: another station may have changed the rest meanwhile. */
  function withEdits(stored: GuestCrmForm, typed: GuestCrmForm): GuestCrmForm {
    for (const [field] of changedFields(loaded ? formFromGuest(loaded) : {}, typed)) editedFields.add(field);
    const edits = Object.entries(typed).filter(([field]) => editedFields.has(field));
    return { ...stored, ...Object.fromEntries(edits), otherInfoId: stored.otherInfoId };
  }

  async function payloadFor(typed: GuestCrmForm, isCannabis: boolean, storeId: number): Promise<GuestCrmPayload> {
    if (created && !isSamePerson(created.form, typed)) created = null;
    const id = guestId ?? created?.id;
    const stored = id === undefined ? null : formFromGuest(await fetchGuest(id));
    const form = stored ? withEdits(stored, typed) : typed;
    const payload = buildGuestCrmPayload({ form, isCannabis, storeId, guestId: id });
    // The register looks a number up by its digits, and enters a guest anew whom it doesn't find.
    if (form.mobileNumber !== loaded?.mobileNumber) {
      payload.mobileNumber = normalizeUsPhone(form.mobileNumber) ?? payload.mobileNumber;
    }
    // Not knowing the kind of business is no reason to take a patient's status away.
    if (getState().businessType === null) payload.userOtherInfoModel.customerType = form.customerType;
    if (isCannabis && form.customerType === 'Medical' && isCurrent()) {
      const card = await guestCrmRepository.lookupCannabisMedicalCard(form.mmjStateIDNumber.trim(), storeId);
      Object.assign(payload.userOtherInfoModel, verifiedCardFields(card));
    }
    return payload;
  }

  /** Answers what was sent; a new guest has no id in it when the service named none. Null once nobody waits for it. */
  async function send(form: GuestCrmForm, isCannabis: boolean, storeId: number): Promise<GuestCrmPayload | null> {
    const payload = await payloadFor(form, isCannabis, storeId);
    if (!isCurrent()) return null;
    if (payload.id !== undefined) {
      await cashierApi.guestCrud.update(payload.id, payload);
      return payload;
    }
    const { id, isOutdated } = await createGuest(payload);
    if (id === null) return payload;
    created = { id, form };
    return isOutdated ? send(form, isCannabis, storeId) : { ...payload, id };
  }

  async function goOnToRegister(savedId: number): Promise<void> {
    const saved = await cashierApi.guests.getById(savedId);
    if (!isCurrent()) return;
    const guest = isGuest(saved) ? mapGuest(saved) : null;
    if (!guest) throw new Error('Guest saved but could not be attached to the cart.');
    savedGuests.emit(saved);
    setPendingGuestForPos(guest, life.owner);
    go.toRegister();
  }

  async function goBack(payload: GuestCrmPayload): Promise<void> {
    if (loaded) {
      const before = loaded;
      const saved = await fetchGuest(before.id).catch(() => withPayload(before, payload));
      if (!isCurrent()) return;
      savedGuests.emit(saved);
      const guest = mapGuest(saved);
      if (guest) setPendingGuestUpdateForPos(guest, life.owner);
    } else {
      if (payload.id !== undefined) savedGuests.emit(withPayload({ id: payload.id }, payload));
      toastMessage.successToast('Guest created.');
    }
    go.back();
  }

  async function save(): Promise<void> {
    if (!isCurrent() || isLocked(getState())) return;
    if (isEditing && !loaded) {
      // Sent now, the empty form would take the place of the stored profile.
      setState({ loading: true });
      return load(guestId);
    }
    const { form, businessType } = getState();
    const { storeId } = authStore.getState();
    const isCannabis = isCannabisBusiness(businessType);
    const { returnToPos } = params;
    const { ok, message } = validateGuestCrmForm({ form, isCannabis, storeId, requireOrderEligibility: returnToPos });
    if (!ok || !storeId) return setState({ message: message || 'Guest form is invalid.' });
    const mistyped = isCannabis && mistypedExpiry(form);
    if (mistyped) return setState({ message: mistyped });

    setState({ saving: true, message: '' });
    try {
      const sent = await send(form, isCannabis, storeId);
      if (!sent || !isCurrent()) return;
      await (returnToPos && sent.id !== undefined ? goOnToRegister(sent.id) : goBack(sent));
    } catch (error) {
      const failure = failureMessage(error, `Failed to ${isEditing ? 'update' : 'create'} guest.`);
      setState({ message: failure });
      toastMessage.errorToastWithClose(failure);
    } finally {
      setState({ saving: false });
    }
  }

  async function remove(): Promise<void> {
    if (!isEditing || !(await confirmGuestDeletion('Delete Guest'))) return;
    if (!isCurrent() || isLocked(getState())) return;
    setState({ deleting: true });
    try {
      await deleteGuest(guestId);
      if (life.isShown()) go.leaveGuest(guestId);
    } catch {
      setState({ message: 'Failed to delete guest.', deleting: false });
    }
  }

  return {
    getState,
    subscribe,
    start,
    receive,
    change: (fields: Partial<GuestCrmForm>) => setState({ form: { ...getState().form, ...fields }, message: '' }),
    setAddressBusy: (addressBusy: boolean) => setState({ addressBusy }),
    verifyMedicalId,
    save,
    remove,
  };
}

export type GuestFormFlow = ReturnType<typeof createGuestFormFlow>;
