/*
 * Works out the guest of a saved order and, for a patient with an unpaid order, asks the service
 * whether the medical card holds. follow first publishes what the order alone tells, then adds the
 * outcome of the check to the same store. A check that a newer follow or stop has overtaken
 * changes nothing. The hook runs follow for each new record and stops it on the way out.
 */
import type { MedicalVerificationReply } from '@brivel/api';
import { medicalGuestIssue, restoreOrderGuest, type RestoredOrderGuest } from '@brivel/cannabis';
import { createLatest, createStore, useStore } from '@brivel/core';
import { asRecord, errorMessage, trimmedText } from '@brivel/core/values';
import type { SavedOrder } from '@brivel/records';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { useLayoutEffect } from 'react';
import { useFlowInstance } from '../../common';

export interface SavedOrderGuest extends RestoredOrderGuest {
  /** Why the medical card isn't confirmed. */
  readonly medicalIssue: string | null;
  /**
   * True from the moment the order is shown until its check has answered.
   */
  readonly medicalPending: boolean;
  /**
   * Starts false for every record and turns true only through a check that found no issue.
   */
  readonly medicalVerified: boolean;
}

type VerifyPatient = (
  storeId: number,
  body: { readonly medicalCannabisCardId: string },
) => Promise<Pick<MedicalVerificationReply, 'status' | 'authoritative'> | null>;

const UNVERIFIED = 'Unable to verify Medical ID. Try again before checkout.';

/**
 * Decides without any request. A check is due only if the order is medical, the business sells
 * cannabis, the guest's own data shows no issue, and the order is neither paid nor marked as
 * cannabisGapSale.
 */
function guestOf(order: SavedOrder | null | undefined, businessType: string | null | undefined): SavedOrderGuest {
  const restored = restoreOrderGuest(order);
  const medical = restored.medical && isCannabisBusiness(trimmedText(businessType));
  const medicalIssue = medicalGuestIssue(restored.selectedGuest, medical);
  const medicalPending = medical && !medicalIssue && !order?.paid && !order?.cannabisGapSale;
  return { ...restored, medical, medicalIssue, medicalPending, medicalVerified: false };
}

/**
 * Answers the issue as text, or null when the card is confirmed. Failures become text as well, so
 * follow needs no catch.
 */
async function cardIssue({ storeId }: SavedOrder, guest: SavedOrderGuest, verify: VerifyPatient) {
  if (!storeId) return 'Select the original store to verify this medical ID.';
  const medicalCannabisCardId = trimmedText(asRecord(guest.selectedGuest?.userOtherInfoModel).mmjStateIDNumber);
  try {
    const reply = await verify(storeId, { medicalCannabisCardId });
    if (!reply?.status) return UNVERIFIED;
    // Both are required: the status alone doesn't confirm a card unless the reply is authoritative
    // too.
    if (reply.status === 'VERIFIED' && reply.authoritative === true) return null;
    return `Medical ID is ${reply.status.toLowerCase().replaceAll('_', ' ')}. Update the guest before checkout.`;
  } catch (error) {
    return errorMessage(error, UNVERIFIED);
  }
}

/** The guest of the order that a screen shows. A patient's card is verified anew for each record of an unpaid order. */
export function createSavedOrderGuest(verifyMedicalPatient: VerifyPatient) {
  const { getState, setState, subscribe } = createStore(guestOf(null, null));
  const checks = createLatest();

  /** Call it when the order record or the business type has changed. */
  async function follow(order: SavedOrder | null | undefined, businessType: string | null | undefined): Promise<void> {
    // Taken before anything else, so that even an order that needs no check outdates the one still
    // running for the previous order.
    const isCurrent = checks.begin();
    const guest = guestOf(order, businessType);
    setState(guest);
    if (!order || !guest.medicalPending) return;
    const medicalIssue = await cardIssue(order, guest, verifyMedicalPatient);
    if (isCurrent()) setState({ medicalIssue, medicalPending: false, medicalVerified: medicalIssue === null });
  }

  return { getState, subscribe, follow, stop: checks.cancel };
}

/** No caller in the app. */
export function useSavedOrderGuest(
  order: SavedOrder | null | undefined,
  businessType: string | null | undefined,
  verifyMedicalPatient: VerifyPatient,
): SavedOrderGuest {
  const guest = useFlowInstance(() => createSavedOrderGuest(verifyMedicalPatient));
  // The effect depends on the order object itself, so a reloaded record with the same id is
  // checked again. The cleanup runs before the next follow and on unmount, and keeps a late answer
  // from being written.
  useLayoutEffect(() => {
    void guest.follow(order, businessType);
    return guest.stop;
  }, [guest, order, businessType]);
  return useStore(guest, (whole) => whole);
}
