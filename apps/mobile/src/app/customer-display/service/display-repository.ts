/*
 * Gathers the customer display's requests in one object. Those of the register come ready-made
 * from the signed-in API client; those of the display itself go through `askAsDisplay`, which adds
 * no sign-in.
 */
import { brivelApi, customerDisplayDeviceEventsPath, customerDisplayPosEventsPath, type Id } from '@brivel/api';
import { apiRuntimeConfig } from '@brivel/core';
import { device } from '@brivel/device';

const { fetchDevices, fetchActiveSession, updateSession, updateSessionStatus, clearSession } =
  brivelApi.customerDisplay;

/** A display is not signed in. Its token travels in the address, so never log one of these. */
async function askAsDisplay(path: string, body?: object): Promise<unknown> {
  // The paths have no leading slash, so the base address must end in one. Passing a body turns the
  // request into a POST.
  const reply = await device.http.fetch(apiRuntimeConfig.baseUrl + path, {
    headers: { 'Content-Type': 'application/json' },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  // Names the status alone, which keeps the address and its token out of error texts.
  if (!reply.ok) throw new Error(`Customer display request failed (${reply.status})`);
  // A 204 has no body, and parsing it as JSON would throw.
  return reply.status === 204 ? undefined : reply.json();
}

export const customerDisplayRepository = {
  fetchDevices,
  fetchActiveSession,
  updateSession,
  updateSessionStatus,
  clearSession,

  startPairing: (request: object) => askAsDisplay('customer-display/pairing/start', request),
  fetchPairingStatus: (code: string) => askAsDisplay(`customer-display/pairing/${encodeURIComponent(code)}/status`),
  fetchDeviceSession: (deviceToken: string) =>
    askAsDisplay(`customer-display/device/session?deviceToken=${encodeURIComponent(deviceToken)}`),
  submitTip: (request: object) => askAsDisplay('customer-display/device/tip', request),

  // The two event functions only build an address; opening the stream is up to the caller.
  deviceEventsUrl: (deviceToken: string) => apiRuntimeConfig.baseUrl + customerDisplayDeviceEventsPath(deviceToken),
  posEventsUrl: (storeId: Id, stationId: Id) =>
    apiRuntimeConfig.baseUrl + customerDisplayPosEventsPath(storeId, stationId),
};
