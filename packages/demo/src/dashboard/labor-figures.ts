// No caller in the app.
/** The labor fields of a report's totals. */
export interface LaborSummary {
  /** Anything but true means that the viewer may not see wages. */
  readonly laborCostVisible?: boolean;
  readonly laborHours?: number;
  readonly laborCost?: number;
  readonly laborCostPct?: number;
  readonly salesAfterLabor?: number | null;
  readonly salesPerLaborHour?: number;
  readonly laborMissingRateSessions?: number;
  readonly laborOpenSessions?: number;
  readonly laborLegacyBaseSessions?: number;
  readonly laborEstimatePartial?: boolean;
  readonly netSales?: number;
}

export interface LaborSalesTarget {
  readonly requiredNetSales: number;
  readonly additionalNetSales: number;
  /** Some wages are unknown, so the real target lies higher. */
  readonly incomplete: boolean;
  readonly currentPercent: number | null;
  readonly progressPercent: number;
  readonly onTarget: boolean;
}

export const LABOR_CONTRIBUTION_NOTE =
  'Net sales after discounts and refunds, excluding sales tax and tips, less known gross wages including captured overtime premiums. Before other expenses, payroll taxes and benefits; this is not net profit.';

export function laborEstimateNote(summary: LaborSummary): string {
  if (summary.laborCostVisible !== true) return 'Labor costs require View wages permission.';
  const sessions = (count: number | undefined, words: string) => (count && count > 0 ? [`${count} ${words}`] : []);
  const gaps = [
    ...sessions(summary.laborMissingRateSessions, 'session(s) have no wage; costs are excluded.'),
    ...sessions(summary.laborOpenSessions, 'open session(s) are estimated through the report generation time.'),
    ...sessions(summary.laborLegacyBaseSessions, 'legacy session(s) use captured base wages only.'),
  ];
  return gaps.length > 0 ? `Partial estimate. ${gaps.join(' ')}` : 'Uses captured wages and pay rules for this range.';
}

export function laborReportRows(summary: LaborSummary): [label: string, value: string | number | undefined][] {
  if (summary.laborCostVisible !== true) return [];
  return [
    ['Labor estimate', summary.laborEstimatePartial ? 'Partial' : 'Captured gross wages'],
    ['Labor hours', summary.laborHours],
    ['Estimated gross labor cost', summary.laborCost],
    ['Labor % of net sales', summary.laborCostPct],
    ['Net sales after labor', summary.salesAfterLabor ?? ''],
    ['Net sales per labor hour', summary.salesPerLaborHour],
    ['Missing wage sessions', summary.laborMissingRateSessions ?? 0],
    ['Open sessions', summary.laborOpenSessions ?? 0],
    ['Legacy base-only sessions', summary.laborLegacyBaseSessions ?? 0],
    ['Calculation', LABOR_CONTRIBUTION_NOTE],
  ];
}

/** Never below 0. The small subtraction keeps binary noise from pushing an exact cent up. */
const upToCent = (dollars: number) => Math.max(0, Math.ceil(dollars * 100 - 1e-8)) / 100;

/** Labor of 100.00 at a target of 25 % needs net sales of 400.00. */
export function laborSalesTarget(summary: LaborSummary, targetPercent: number): LaborSalesTarget | null {
  const { laborCost = NaN, netSales = NaN, laborMissingRateSessions = 0, laborLegacyBaseSessions = 0 } = summary;
  const isKnown = summary.laborCostVisible === true && Number.isFinite(laborCost) && Number.isFinite(netSales);
  if (!isKnown || laborCost < 0 || !(targetPercent > 0 && targetPercent <= 100)) return null;

  const requiredNetSales = upToCent((laborCost * 100) / targetPercent);
  const additionalNetSales = upToCent(requiredNetSales - netSales);
  const incomplete =
    summary.laborEstimatePartial === true || laborMissingRateSessions > 0 || laborLegacyBaseSessions > 0;
  return {
    requiredNetSales,
    additionalNetSales,
    incomplete,
    currentPercent: netSales > 0 ? (laborCost / netSales) * 100 : null,
    progressPercent: requiredNetSales > 0 ? Math.min(100, (Math.max(0, netSales) / requiredNetSales) * 100) : 0,
    onTarget: additionalNetSales === 0 && !incomplete && laborCost > 0,
  };
}
