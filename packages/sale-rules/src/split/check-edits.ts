// An edit that changes nothing answers the very list that it was given. Amounts and labels are the caller's to renew.
import type { CartLineItem } from '@brivel/records';
import { withoutNoise } from '../money';
import type { SplitCheck } from './check-payload';

type Checks = readonly SplitCheck[];

/** Positions, from 0. */
export interface LinePlace {
  readonly check: number;
  readonly line: number;
}

export function addCheck(checks: Checks, itemList: CartLineItem[] = []): Checks {
  const amounts = { subtotal: 0, taxAmount: 0, exciseTaxAmount: 0, tipAmount: 0, discountAmount: 0, totalAmount: 0 };
  return [...checks, { ...amounts, id: null, label: `Check ${checks.length + 1}`, paid: false, itemList }];
}

function openLineAt(checks: Checks, place: LinePlace): CartLineItem | undefined {
  const check = checks[place.check];
  return check?.paid ? undefined : check?.itemList[place.line];
}

const changeLines = (checks: Checks, position: number, change: (lines: CartLineItem[]) => CartLineItem[]): Checks =>
  checks.map((check, index) => (index === position ? { ...check, itemList: change(check.itemList) } : check));

const without = <Item>(list: readonly Item[], position: number) => list.filter((_, index) => index !== position);

/** To the first other open check from the top, or to a new one. */
function handOn(checks: Checks, from: number, lines: CartLineItem[]): Checks {
  const target = checks.findIndex((check, index) => index !== from && !check.paid);
  return target < 0 ? addCheck(checks, lines) : changeLines(checks, target, (own) => [...own, ...lines]);
}

export function removeCheck(checks: Checks, position: number): Checks {
  const check = checks[position];
  if (!check || check.paid || checks.filter(({ paid }) => !paid).length <= 1) return checks;
  return without(handOn(checks, position, check.itemList), position);
}

/** The line's units are on no check until every check is paid. A check goes with its last line, unless it is alone. */
export function removeLine(checks: Checks, place: LinePlace): Checks {
  if (!openLineAt(checks, place)) return checks;
  if (checks[place.check]?.itemList.length === 1 && checks.length > 1) return without(checks, place.check);
  return changeLines(checks, place.check, (lines) => without(lines, place.line));
}

export function moveLine(checks: Checks, place: LinePlace): Checks {
  const line = openLineAt(checks, place);
  return line ? removeLine(handOn(checks, place.check, [line]), place) : checks;
}

export function moveQuantity(checks: Checks, place: LinePlace, quantity: number): Checks {
  const line = openLineAt(checks, place);
  if (!line || !(quantity > 0 && quantity < line.quantity)) return checks;
  const kept = { ...line, quantity: withoutNoise(line.quantity - quantity) };
  const moved = {
    ...line,
    quantity,
    variants: line.variants?.map((variant) => ({ ...variant })),
    addons: line.addons?.map((addon) => ({ ...addon })),
  };
  const reduced = changeLines(checks, place.check, (lines) => lines.map((own, at) => (at === place.line ? kept : own)));
  return handOn(reduced, place.check, [moved]);
}
