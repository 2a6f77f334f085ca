import { ESC, INITIALISE } from './commands';

/** ESC p: drawer pin 2, 50 ms on, 500 ms off. */
export const CASH_DRAWER_PULSE: readonly number[] = Object.freeze([ESC, 112, 0, 25, 250]);
/** ESC BEL sets the pulse of external device 1, BEL fires it. */
export const CASH_DRAWER_PULSE_STARLINE: readonly number[] = Object.freeze([ESC, 7, 11, 55, 7]);

export function drawerPulseBytes(protocol = 'escpos'): Uint8Array {
  return Uint8Array.from(protocol === 'starline' ? CASH_DRAWER_PULSE_STARLINE : CASH_DRAWER_PULSE);
}

export function appendDrawerPulse(bytes: ArrayLike<number>, protocol = 'escpos'): Uint8Array {
  const pulse = drawerPulseBytes(protocol);
  const joined = new Uint8Array(bytes.length + pulse.length);
  joined.set(bytes);
  joined.set(pulse, bytes.length);
  return joined;
}

/** Opens the drawer without moving the paper. */
export function buildDrawerKickEscPos(protocol = 'escpos'): Uint8Array {
  return appendDrawerPulse(INITIALISE, protocol);
}
