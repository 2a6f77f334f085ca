/** The demo service's answer to a token exchange: times in seconds, ids under `workspace`, the token under `auth`. */
export function exchangeReply(change: Record<string, unknown> = {}) {
  return {
    data: {
      sessionId: 'remote-1',
      businessType: 'CANNABIS',
      issuedAt: 1_700_000_000,
      expiresAt: 4_000_000_000_000,
      experienceMode: 'Guided',
      auth: { tenant: 'demo_17', accessToken: ' remote-secret ', sessionId: '8' },
      workspace: { storeId: '21', cashierId: 22, stationId: 23, drawerId: 24, stationType: 'mobile' },
      ...change,
    },
  };
}
