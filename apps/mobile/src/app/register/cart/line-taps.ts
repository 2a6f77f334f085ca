import { device } from '@brivel/device';
import type { SaleRegister } from '../sale-register';

const DOUBLE_TAP_MS = 300;

/** Once a line has gone, the next one stands under the finger: the second half of a double tap would take that too. */
export function createLineTaps({ actions }: Pick<SaleRegister, 'actions'>) {
  let last = { lineId: '', at: Number.NEGATIVE_INFINITY };

  function isStray(lineId: string): boolean {
    const at = device.clock.monotonic();
    if (lineId !== last.lineId && at - last.at < DOUBLE_TAP_MS) return true;
    last = { lineId, at };
    return false;
  }

  return {
    decrease: (lineId: string) => isStray(lineId) || actions.onDecreaseLine(lineId),
    remove: (lineId: string) => isStray(lineId) || actions.onRemoveLine(lineId),
  };
}
