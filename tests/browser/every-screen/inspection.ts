import axe from 'axe-core';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { AppPage } from '../support';
import { isWordedApart } from './labels-worded-apart';

declare global {
  interface Window {
    readonly axe?: typeof axe;
  }
}

const WCAG_22_AA = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];

/** What is still fading in has too little contrast for a moment. A real finding is there at every look. */
const LOOKS = 3;
const BETWEEN_LOOKS_MS = 500;

/** Runs in the page. Spinners never end, and are not waited for. */
async function comeToRest(): Promise<void> {
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  const ending = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
  await Promise.allSettled(ending.map(({ finished }) => finished));
}

/** Runs in the page. */
async function readFindings(tags: string[]) {
  if (!window.axe) throw new Error('axe-core is not in the page.');
  const { violations } = await window.axe.run(document, {
    runOnly: tags,
    resultTypes: ['violations'],
    elementRef: true,
  });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ element, failureSummary }) => ({
      rule: id,
      label: element?.ariaLabel ?? '',
      text: element?.innerText.slice(0, 80),
      why: failureSummary,
    })),
  );
}

async function findingsOf(page: AppPage): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  for (let look = 1; ; look++) {
    await page.evaluate(comeToRest);
    const findings = (await page.evaluate(readFindings, WCAG_22_AA))
      .filter(({ rule, label }) => !(rule === 'label-content-name-mismatch' && isWordedApart(label)))
      .map((finding) => Object.values(finding).join(' | ').replaceAll(/\s+/g, ' '));
    if (findings.length === 0 || look === LOOKS) return findings;
    await page.waitForTimeout(BETWEEN_LOOKS_MS);
  }
}

/** `sign` is something that the screen shows once it has loaded. */
export type Inspect = (name: string, sign: Locator) => Promise<void>;

/**
 * A screen with a finding or a console error fails the test, but the tour goes on, so that one run lists them all.
 * With SCREEN_PICTURES naming a folder, each screen's picture is left there.
 */
export function createInspection(page: AppPage, tourName: string): Inspect {
  const folder = process.env.SCREEN_PICTURES;
  let count = 0;
  return async (name, sign) => {
    await sign.filter({ visible: true }).first().waitFor();
    await page
      .getByText(/^Loading\b/)
      .filter({ visible: true })
      .first()
      .waitFor({ state: 'hidden' });
    expect.soft([...(await findingsOf(page)), ...page.takeErrors()], name).toEqual([]);
    count++;
    const file = `${tourName}-${String(count).padStart(2, '0')}-${name.toLowerCase().replaceAll(/\W+/g, '-')}.png`;
    if (folder) await page.screenshot({ path: join(folder, file) });
  };
}
