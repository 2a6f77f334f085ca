import type { NativeCashEvidence, NativeCashSale, OfflineEpisode } from '@brivel/api';
import { type CannabisPurchaseEvaluation, medicalCardExpiresAt } from '@brivel/cannabis';
import { isCannabisBusinessType } from '@brivel/core';
import { device } from '@brivel/device';
import type { CashierCheckoutPayload } from '@brivel/records';
import { calculateCannabisCompliance, cannabisSaleMode, medicalCardId, plainCents, rawGuest } from '@brivel/sale-rules';
import { type MedicalReservation, scrubReceiptCredentials } from '../ledgers';
import { generateId } from '../ledgers/ids';
import { medicalReservation } from './medical-balance';
import type { OfflineSaleTicket } from './sale-ticket';
import { cashSaleIdOf } from './ticket-payment';

/** Amounts are dollars. */
export interface OfflineCashRequest {
  readonly payload: CashierCheckoutPayload;
  readonly ticket: OfflineSaleTicket;
  readonly total: number;
  /** In upper case. */
  readonly currencyCode: string;
  readonly cashTendered: number;
  readonly changeDue: number;
  readonly tipAmount: number;
}

export interface CashIntent {
  readonly clientOrderKey: string;
  readonly sale: NativeCashSale;
  /** Only for a medical sale. */
  readonly reservation: MedicalReservation | null;
}

function requireAllowedCannabis(ticket: OfflineSaleTicket): CannabisPurchaseEvaluation {
  const evaluation = calculateCannabisCompliance(ticket, false, false, true, device.clock.now());
  if (evaluation.allowed) return evaluation;
  throw new Error(evaluation.violations[0]?.message ?? 'Local cannabis validation failed.');
}

function evidenceOf(request: OfflineCashRequest, medicalUnits: number, medical: boolean): NativeCashEvidence {
  const { ticket, currencyCode, tipAmount } = request;
  const info = rawGuest(ticket.selectedGuest).userOtherInfoModel;
  return {
    currencyCode,
    captureMode: 'OFFLINE_DEFERRED',
    schemaVersion: 1,
    saleMode: cannabisSaleMode(ticket),
    customerId: ticket.selectedGuest?.id ?? null,
    customer: scrubReceiptCredentials(ticket.selectedGuest?.rawGuest ?? null),
    medicalCardId: medical ? medicalCardId(ticket) : null,
    medicalCardExpiresAt: medical ? medicalCardExpiresAt(info?.mmjStateIDExpDate) : null,
    medicalUnits,
    balanceAuthoritative: false,
    cachedRemainingUnits: info?.medicalUnitsRemaining ?? null,
    cachedUsedUnits: info?.medicalUnitsUsedLast90Days ?? null,
    balanceCheckedAt: info?.medicalBalanceCheckedAt ?? null,
    tipAmount,
    receiptSnapshot: scrubReceiptCredentials(request.payload),
  };
}

/** The ticket's first sale as it would be stored now. Fails where the ticket may not be sold offline. */
export function buildCashIntent(request: OfflineCashRequest, episode: OfflineEpisode): CashIntent {
  const { ticket, currencyCode } = request;
  const { deviceId, storeId, cashierId, stationId, businessType, activationId, grantId } = episode;

  const evaluation = isCannabisBusinessType(businessType) ? requireAllowedCannabis(ticket) : null;
  const medical = evaluation !== null && cannabisSaleMode(ticket) === 'MEDICAL';
  if (!/^[A-Z]{3}$/.test(currencyCode)) {
    throw new Error('The cached sale currency is unavailable. Reconnect before taking cash.');
  }
  const { clientOrderKey } = ticket;
  if (!clientOrderKey) throw new Error('Save a stable order draft before preparing cash.');

  const evidence = evidenceOf(request, evaluation?.totals.medicalUnits ?? 0, medical);
  return {
    clientOrderKey,
    sale: {
      clientSaleId: cashSaleIdOf(clientOrderKey),
      deviceId,
      storeId,
      cashierId,
      stationId,
      businessType,
      activationId,
      grantId,
      capturedAt: device.clock.now(),
      amountCents: plainCents(request.total),
      cashTenderedCents: plainCents(request.cashTendered),
      changeDueCents: plainCents(request.changeDue),
      idempotencyKey: generateId('cash-operation'),
      payload: { ...evidence.receiptSnapshot, currencyCode, clientOrderKey },
      evidence,
    },
    reservation: medical ? medicalReservation(ticket, storeId, evaluation) : null,
  };
}
