/*
 * Checks the request builder and the reply renderer against the first two catalogue entries, so
 * the order of `AI_TOOLS` matters here. The cases cover the window's start, the fallbacks for
 * blank or stray entries, and replies without a usable payload.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { AI_TOOLS, buildAiToolRequest, formatAiToolInputSummary, renderAiToolResult, summarizeAiResult } from '.';

const [brief, coach] = AI_TOOLS;
if (!brief || !coach) throw new Error('The catalogue is empty.');

afterEach(() => {
  vi.unstubAllEnvs();
});

test("a window begins at the device's midnight, also across a change of the clocks", () => {
  vi.stubEnv('TZ', 'America/New_York');
  // The clocks went forward on 8 March, so taking off 30 times 24 hours would land on 17 February
  // at 23:00. In Denver it is still 19 March.
  const now = Date.parse('2026-03-20T00:30:00-04:00');
  expect(buildAiToolRequest(coach, { storeId: 7, now })).toEqual({
    from: Date.parse('2026-02-18T00:00:00-05:00'),
    to: now,
    timezone: 'America/Denver',
    storeId: 7,
  });
  expect(formatAiToolInputSummary(brief, { storeName: ' ', storeId: 7, now })).toBe(
    'Store #7 | Today, local midnight to now | 2026-03-20 00:00 - 2026-03-20 00:30 | America/Denver',
  );
});

test('a reply becomes the sections that have items', () => {
  const risks = [{ title: ' ', metric: 'Cash', detail: 12, reason: true, severity: 'high' }, 'stray'];
  const view = renderAiToolResult(brief, {
    model: '',
    totalTokens: 0,
    brief: { risks, wins: {}, dataCaveats: [' Thin ', ''] },
  });
  expect(view).toMatchObject({ headline: 'Daily Store Brief', model: '', usage: ['Tokens: 0'], caveats: ['Thin'] });
  // Strict equality also proves that the second item has no `detail` or `tag` key, not even an
  // undefined one.
  expect(view.sections).toStrictEqual([
    { title: 'Risks', items: [{ title: 'Cash', detail: '12 | true', tag: 'high' }, { title: 'Risks 2' }] },
  ]);
});

test('an unusable reply still has a body', () => {
  const circle: unknown[] = [];
  circle.push(circle);
  // Rendering passes over an empty payload to the metrics, while the summary below prints it as
  // "{}".
  expect(renderAiToolResult(brief, { brief: {}, metrics: 5 }).fallbackBody).toBe('5');
  expect(
    [{ brief: {}, metrics: 5 }, {}, { metrics: circle }].map((reply) => summarizeAiResult(brief, reply).body),
  ).toEqual(['{}', 'No detail returned.', 'Result could not be displayed.']);
});
