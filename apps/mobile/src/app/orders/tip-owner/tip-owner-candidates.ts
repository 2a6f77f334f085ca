import { numberOr, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';

export interface TipOwnerCandidate {
  readonly id: number;
  readonly name: string;
}

/** Sorted by name. Of two records with one id the first counts, so a cashier wins over an employee. */
export function normalizeTipOwnerCandidates(records: readonly UnknownRecord[]): TipOwnerCandidate[] {
  const byId = new Map<number, TipOwnerCandidate>();
  for (const record of records) {
    const id = numberOr(record.id ?? record.employeeId ?? record.cashierId, 0);
    if (id <= 0 || byId.has(id)) continue;
    const fullName = `${trimmedText(record.firstName)} ${trimmedText(record.lastName)}`.trim();
    byId.set(id, { id, name: textOf(record.employeeName ?? record.name ?? (fullName || `Cashier #${id}`)) });
  }
  return [...byId.values()].sort((a, b) => a.name.localeCompare(b.name));
}
