/*
 * Turns a tool's reply into something to show, either as a view with sections or as a short
 * summary with one body text. The payload is untyped, so its values pass through `aiStringValue`
 * and `filledTexts`, which reduce them to trimmed, non-empty strings. The tool's catalogue entry
 * decides which lists and fields are read. Both results carry a text to fall back on when the
 * payload has nothing usable.
 */
import { asList, asRecord, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import type { AiTool, AiToolSection } from './catalogue';

/** The payload stands under the tool's `responseKey`. */
export interface AiToolResponse {
  readonly ready?: boolean;
  readonly model?: string | null;
  readonly totalTokens?: number | null;
  readonly message?: string | null;
  readonly metrics?: unknown;
  readonly [responseKey: string]: unknown;
}

export interface AiToolSummary {
  readonly title: string;
  readonly ready: boolean | undefined;
  readonly model: string;
  readonly body: string;
}

interface ResultItem {
  readonly title: string;
  readonly detail?: string;
  readonly tag?: string;
}

export interface AiToolResultView extends Omit<AiToolSummary, 'body'> {
  readonly headline: string;
  readonly summary?: string;
  readonly sections: readonly { readonly title: string; readonly items: readonly ResultItem[] }[];
  readonly caveats: readonly string[];
  readonly usage: readonly string[];
  readonly fallbackBody: string;
}

const UNSHOWABLE = 'Result could not be displayed.';

export function compactJson(value: unknown): string {
  if (value == null) return 'No detail returned.';
  if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean') return String(value);
  try {
    // `JSON.stringify` gives undefined rather than a text for a function or a symbol, hence the
    // fallback here as well.
    return JSON.stringify(value, null, 2) ?? UNSHOWABLE;
  } catch {
    // It contains itself.
    return UNSHOWABLE;
  }
}

export function aiStringValue(value: unknown): string {
  // An absent value must become empty, so that `filledTexts` drops it; `compactJson` would put "No
  // detail returned." in its place.
  return value == null ? '' : compactJson(value);
}

function filledTexts(values: readonly unknown[]): string[] {
  // Filtered after the conversion to text, so 0 and false stay, as "0" and "false".
  return values.map((value) => aiStringValue(value).trim()).filter(Boolean);
}

function itemsOf(section: AiToolSection, payload: UnknownRecord): ResultItem[] {
  // An entry that isn't a record keeps its place and gets a numbered title.
  return asList(payload[section.sourceKey]).map((entry, index) => {
    const textsAt = (keys: readonly string[] = []) => filledTexts(keys.map((key) => asRecord(entry)[key]));
    return withoutAbsent({
      title: textsAt(section.labelKeys)[0] ?? `${section.title} ${index + 1}`,
      detail: textsAt(section.detailKeys).join(' | ') || undefined,
      tag: textsAt(section.tagKeys)[0],
    });
  });
}

function headOf({ title }: AiTool, { ready, model }: AiToolResponse) {
  return { title, ready, model: model ?? 'AI model' };
}

/** No caller in the app. */
export function renderAiToolResult(tool: AiTool, reply: AiToolResponse): AiToolResultView {
  const payload = asRecord(reply[tool.responseKey]);
  const { model, totalTokens, message, metrics } = reply;
  return {
    ...headOf(tool, reply),
    headline: filledTexts([payload.headline])[0] ?? tool.title,
    summary: filledTexts([payload.summary])[0],
    sections: tool.sections
      .map((section) => ({ title: section.title, items: itemsOf(section, payload) }))
      .filter(({ items }) => items.length > 0),
    caveats: filledTexts(asList(payload.dataCaveats)),
    usage: [
      ...(model ? [`Model: ${model}`] : []),
      ...(totalTokens == null ? [] : [`Tokens: ${totalTokens.toLocaleString()}`]),
    ],
    fallbackBody: message || compactJson(Object.keys(payload).length > 0 ? payload : metrics),
  };
}

/** No caller in the app. */
export function summarizeAiResult(tool: AiTool, reply: AiToolResponse): AiToolSummary {
  // An empty message gives way to the payload, and an absent payload to the metrics. An empty
  // payload object still counts as present.
  return { ...headOf(tool, reply), body: reply.message || compactJson(reply[tool.responseKey] ?? reply.metrics) };
}
