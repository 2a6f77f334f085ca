import { failure, heldReply, type Script, type SentRequest } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { adultGuest, cartLine } from '@brivel/payments/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { RestaurantPosOptions } from '../state/register-state';
import { openRegister } from '../testing';
import { patchForGuest } from '../ticket';

const CAPABILITIES = 'GET cannabis-compliance/stores/3/capabilities';
const QUOTE = 'POST cannabis-compliance/stores/3/purchase-limit-quotes';
const VERIFY = 'POST cannabis-compliance/stores/3/medical-verifications';
const UNCONFIRMED = 'The store cannabis compliance mode could not be confirmed.';

const productCannabisModel = { type: 'Flower', barcodeId: 'B7', cannabisQuantity: 3.5, uom: 'g' };
const eighths = (quantity: number) => [
  cartLine({ quantity, adultUseUnitPrice: 10, medicalUnitPrice: 8, productCannabisModel }),
];
const patient = adultGuest({ customerType: 'Medical', mmjStateIDNumber: 'M1', mmjStateIDExpDate: Date.UTC(2099, 0) });

const quoting =
  (fields = {}) =>
  ({ body }: SentRequest) => {
    const { cartRevision, saleMode } = asRecord(body);
    const expiresAt = Date.now() + 300_000;
    return {
      quoteId: 'q',
      cartHash: 'h',
      status: 'ALLOWED',
      provider: 'RLD',
      cartRevision,
      saleMode,
      expiresAt,
      ...fields,
    };
  };
const refusing = (...codes: string[]) =>
  quoting({ status: 'BLOCKED', violations: codes.map((code) => ({ code, message: code })) });
const verifying =
  (aheadMs = 0) =>
  () => ({
    status: 'VERIFIED',
    authoritative: true,
    verificationId: 'v',
    provider: 'RLD',
    checkedAt: Date.now() + aheadMs,
    remaining: 100,
  });

async function open(script: Script = {}, options?: RestaurantPosOptions) {
  const opened = await openRegister({
    businessType: 'cannabis',
    options,
    script: { [CAPABILITIES]: { gapSalesEnabled: true }, [QUOTE]: quoting(), [VERIFY]: verifying(), ...script },
  });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  return {
    ...opened,
    wait,
    shown: () => opened.register.getState().cannabisCompliance,
    count: (call: string) => opened.service.sent().filter((sent) => sent === call).length,
    attachPatient: () => opened.core.changeTicket(patchForGuest(opened.ticket(), patient)),
    async ring(quantity: number, ms = 400) {
      opened.core.changeTicket({ cart: eighths(quantity) });
      await wait(ms);
    },
  };
}


function rng(seed: number) { let a = seed; return () => { a |= 0; a = (a + 0x6d2b79f5) | 0; let t = Math.imul(a ^ (a >>> 15), 1 | a); t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t; return ((t ^ (t >>> 14)) >>> 0) / 4294967296; }; }

test.each(Array.from({ length: Number(process.env.SEEDS ?? 30) }, (_, i) => i + Number(process.env.FROM ?? 1)))('fuzz %d', async (seed) => {
  const rand = rng(seed);
  const pick = <T,>(xs: readonly T[]): T => xs[Math.floor(rand() * xs.length)]!;
  const granted: any[] = [];
  let healthy = false; let ids = 0;
  const later = <T,>(ms: number, v: () => T) => new Promise<T>((r) => setTimeout(() => r(v()), ms));
  const quote = async (req: SentRequest) => {
    const kind = healthy ? 'ok' : pick(['ok', 'ok', 'ok', 'slow', 'slow', '503', '400', 'neterr', 'null', 'blocked', 'gap', 'nonsense']);
    if (kind === '503') return failure(503); if (kind === 'neterr') throw new TypeError('Network request failed');
    if (kind === '400') return failure(400);
    if (kind === 'null') return null;
    if (kind === 'nonsense') return { status: 'ALLOWED' };
    const reply: any = kind === 'blocked' ? refusing('ADULT_FLOWER_LIMIT_EXCEEDED')(req) : kind === 'gap' ? refusing('PROVIDER_UNAVAILABLE')(req) : quoting({ quoteId: `q${++ids}`, expiresAt: Date.now() + pick([5000, 60_000, 300_000]) })(req);
    reply.quoteId = `q${++ids}`; const record = { ...reply, body: req.body, kind };
    return later(kind === 'slow' ? rand() * 4000 : rand() * 50, () => { granted.push(record); return reply; });
  };
  const verify = async (req: SentRequest) => {
    const kind = healthy ? 'ok' : pick(['ok', 'ok', 'slow', '503', 'neterr', 'bad', 'null']);
    if (kind === '503') return failure(503); if (kind === 'neterr') throw new TypeError('Network request failed');
    if (kind === 'null') return null;
    if (kind === 'bad') return { status: 'NOT_FOUND' };
    return later(kind === 'slow' ? rand() * 4000 : 10, verifying());
  };
  const { core, wait, shown, ticket, service, context, actions } = await open({ [QUOTE]: quote as never, [VERIFY]: verify as never });
  const p = (id: number, card: string) => { const g: any = adultGuest({ customerType: 'Medical', mmjStateIDNumber: card, mmjStateIDExpDate: Date.UTC(2099, 0) }); return { ...g, id, rawGuest: { ...g.rawGuest, id } }; };
  const guests = [null, adultGuest({ customerType: 'Recreational' }), p(21, 'M1'), p(22, 'M2')];
  const trail: string[] = [];
  function check(where: string) {
    const s = shown(); const t = ticket();
    if (!s?.checkoutAllowed || t.cart.length === 0 || !connectivityStore.isConnected()) return;
    const g = granted.findLast((q) => q.quoteId === t.cannabisQuoteId) ?? granted.at(-1);
    const body = g?.body;
    const want = { saleMode: t.cannabisSaleMode ?? 'ADULT_USE', customerId: t.selectedGuest?.id ?? null, roomType: t.cannabisRoomType ?? 'retail', qty: t.cart[0]!.quantity };
    const got = body && { saleMode: body.saleMode, customerId: body.customerId, roomType: body.roomType, qty: body.lines[0]?.quantity };
    const fine = JSON.stringify(want) === JSON.stringify(got) && (s.gapSalesEnabled ? g.kind === 'gap' : g.status === 'ALLOWED' && g.expiresAt > Date.now()) && (want.saleMode !== 'MEDICAL' || (t.selectedGuest?.rawGuest as any)?.userOtherInfoModel?.medicalVerificationCardId === (t.selectedGuest?.rawGuest as any)?.userOtherInfoModel?.mmjStateIDNumber);
    if (!fine) throw new Error(`${where}: allowed wrongly\n${JSON.stringify(want)}\n${JSON.stringify(got)} ${g?.kind} ${s.gapSalesEnabled}\n${trail.join('\n')}`);
  }
  for (let i = 0; i < 60; i++) {
    const what = pick(['cart', 'cart', 'guest', 'guest', 'room', 'wait', 'wait', 'net', 'long']);
    if (what === 'cart') core.changeTicket({ cart: eighths(1 + Math.floor(rand() * 4)) });
    if (what === 'guest') { const g = pick(guests); core.changeTicket(g ? patchForGuest(ticket(), g) : { selectedGuest: null, cannabisSaleMode: 'ADULT_USE' }); }
    if (what === 'room') context.setCannabisRoomType?.(pick(['retail', 'consumption'])) ?? core.stampTicket({ cannabisRoomType: pick(['retail', 'consumption'] as const) });
    if (what === 'net') connectivityStore.setNetworkConnected(rand() < 0.7);
    trail.push(`${what} ${ticket().cart[0]?.quantity} ${ticket().selectedGuest?.id}`);
    await Promise.resolve(); await Promise.resolve();
    check(`${i} at once after ${what}`);
    const total = what === 'long' ? 250_000 : rand() * 1500;
    for (let done = 0; done < total; done += total / 5) { await wait(total / 5); check(`${i} ${what}`); }
  }
  healthy = true;
  connectivityStore.setNetworkConnected(true);
  if (ticket().cart.length === 0) core.changeTicket({ cart: eighths(1) });
  await wait(400_000);
  if (shown()?.checkoutAllowed !== true) { void actions.onRefresh(); await wait(3000); }
  let ok = false; for (let k = 0; k < 10 && !ok; k++) { await wait(1000); ok = shown()?.checkoutAllowed === true; }
  if (!ok) throw new Error(`stuck: ${shown()?.blockedMessage} ${JSON.stringify(shown()?.local.violations)}\n${service.sent().slice(-8).join('\n')}\n${trail.slice(-12).join('\n')}`);
});
