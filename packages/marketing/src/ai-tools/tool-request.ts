// No caller in the app.
import { trimmedText, twoDigits } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { AiTool } from './catalogue';

const DEFAULT_TIME_ZONE = 'America/Denver';

export interface AiWindow {
  /** Epoch milliseconds. */
  readonly from: number;
  readonly to: number;
  /** Only travels to the service: the window's midnight is the device's. */
  readonly timezone: string;
}

export interface AiToolRequest extends AiWindow {
  readonly storeId: number | null | undefined;
}

export interface AiRunContext {
  readonly storeId?: number | null;
  readonly storeName?: string | null;
  readonly now?: number;
  readonly timezone?: string;
}

/** One day is today so far; 30 days on 31 May begin on 1 May. */
export function defaultAiWindow(to = device.clock.now(), days = 1, timezone = DEFAULT_TIME_ZONE): AiWindow {
  const end = new Date(to);
  // By the calendar, since a day on which the clocks change doesn't have 24 hours.
  const start = new Date(end.getFullYear(), end.getMonth(), end.getDate() - (days > 1 ? days : 0));
  return { from: start.getTime(), to, timezone };
}

export function aiWindowForTool(tool: Pick<AiTool, 'windowDays'>, now?: number, timezone?: string): AiWindow {
  return defaultAiWindow(now, tool.windowDays, timezone);
}

export function buildAiToolRequest(tool: AiTool, { storeId, now, timezone }: AiRunContext): AiToolRequest {
  return { ...aiWindowForTool(tool, now, timezone), storeId };
}

/** "2026-05-31 14:05", in the device's time. */
export function formatAiDate(milliseconds: number): string {
  const at = new Date(milliseconds);
  const day = `${at.getFullYear()}-${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`;
  return `${day} ${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`;
}

export function formatAiToolInputSummary(tool: AiTool, context: AiRunContext): string {
  const store = trimmedText(context.storeName) || (context.storeId ? `Store #${context.storeId}` : 'Current store');
  const { from, to, timezone } = aiWindowForTool(tool, context.now, context.timezone);
  return [store, tool.inputLabel, `${formatAiDate(from)} - ${formatAiDate(to)}`, timezone].join(' | ');
}
