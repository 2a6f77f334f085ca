import { randomInt, randomUUID } from 'node:crypto';
import { asRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { Refusal } from './refusal';

export interface DisplaySession {
  readonly sessionId: string;
  readonly stationId: number;
  version: number;
  status: string;
  snapshot: UnknownRecord;
  lastPosUpdateAt: number;
  lastDisplaySeenAt?: number;
}

interface DisplayDevice {
  readonly id: number;
  readonly storeId: number;
  readonly stationId: number;
  readonly deviceName: string;
  active: boolean;
  lastSeenAt?: number;
}

interface Pairing {
  status: 'PENDING' | 'APPROVED' | 'REJECTED';
  deviceToken?: string;
}

/** The displays of one business, and what each station shows on them. */
export function createCustomerDisplays() {
  /** By station. */
  const sessions = new Map<number, DisplaySession>();
  /** By token. */
  const devices = new Map<string, DisplayDevice>();
  /** By code. */
  const pairings = new Map<string, Pairing>();

  function pendingPairing(code: string): Pairing {
    const pairing = pairings.get(code);
    if (pairing?.status !== 'PENDING') throw new Refusal(404, 'No display is waiting with this code.');
    return pairing;
  }

  function entryOf(id: number): [string, DisplayDevice] {
    const entry = [...devices].find(([, device]) => device.id === id);
    if (!entry) throw new Refusal(404, 'There is no such display.');
    return entry;
  }

  function sessionSeenBy(token: string): DisplaySession | null {
    const device = devices.get(token);
    if (!device?.active) throw new Refusal(401, 'This display is not paired.');
    const session = sessions.get(device.stationId);
    device.lastSeenAt = Date.now();
    if (session) session.lastDisplaySeenAt = device.lastSeenAt;
    return session ?? null;
  }

  return {
    sessions,
    devices,
    pairings,
    sessionSeenBy,

    publish({ sessionId, stationId: station, status, snapshot }: UnknownRecord): DisplaySession {
      const stationId = Number(station);
      const named = [...sessions.values()].find((session) => session.sessionId === sessionId);
      if (named && named.stationId !== stationId) throw new Refusal(409, 'This session is of another station.');
      const earlier = sessions.get(stationId);
      const session = {
        sessionId: randomUUID().slice(0, 8),
        ...earlier,
        stationId,
        version: (earlier?.version ?? 0) + 1,
        status: textOf(status),
        snapshot: asRecord(snapshot),
        lastPosUpdateAt: Date.now(),
      };
      sessions.set(stationId, session);
      return session;
    },

    clear(sessionId: string): void {
      for (const session of sessions.values()) if (session.sessionId === sessionId) sessions.delete(session.stationId);
    },

    startPairing(): string {
      const code = randomInt(36 ** 5, 36 ** 6)
        .toString(36)
        .toUpperCase();
      pairings.set(code, { status: 'PENDING' });
      return code;
    },

    approve(code: string, { storeId, stationId, deviceName }: UnknownRecord): void {
      const deviceToken = randomUUID();
      Object.assign(pendingPairing(code), { status: 'APPROVED', deviceToken });
      devices.set(deviceToken, {
        id: [...pairings.keys()].indexOf(code) + 1,
        storeId: Number(storeId),
        stationId: Number(stationId),
        deviceName: textOf(deviceName),
        active: true,
      });
    },

    reject: (code: string) => void (pendingPairing(code).status = 'REJECTED'),
    setActive: (id: number, active: boolean) => void (entryOf(id)[1].active = active),
    remove: (id: number) => void devices.delete(entryOf(id)[0]),

    leaveTip({ deviceToken, mode, percent, amount }: UnknownRecord): DisplaySession {
      const session = sessionSeenBy(textOf(deviceToken));
      if (!session) throw new Refusal(409, 'The station shows no order.');
      session.version++;
      session.snapshot = { ...session.snapshot, selectedTip: { mode, percent, amount, source: 'CUSTOMER_DISPLAY' } };
      return session;
    },
  };
}

export type CustomerDisplays = ReturnType<typeof createCustomerDisplays>;
