import type { Tone } from '@brivel/ui';

export function orderStatusTone(status: string): Tone {
  if (/complet|paid|delivered/i.test(status)) return 'success';
  if (/cancel|reject|refund/i.test(status)) return 'danger';
  return /pending|progress/i.test(status) ? 'warning' : 'muted';
}

/** "Mar 4, 2025, 3:07 PM". What is no date is shown as it came. */
export function orderDateText(placed: number | string): string {
  if (placed === '') return '-';
  const date = new Date(placed);
  if (Number.isNaN(date.getTime())) return String(placed);
  return date.toLocaleString('en-US', {
    month: 'short',
    day: 'numeric',
    year: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
}
