/*
 * Plays document pickers, printing, a customer's screen and a licence scanner in memory. Each
 * factory returns one object that is both the facility and its controls: a test sets fields to
 * choose the answers and reads others to see what was done. The methods look at those fields when
 * they are called, so a change takes effect from the next call.
 */
import { documentCancelled } from '../documents/cancellation';
import type { Documents, PickDocumentOptions, PickedFile } from '../documents/documents.types';
import { checkPrintCacheKey } from '../documents/print-cache-key';
import { createListeners } from '../listeners';
import type { HidLicenseScanEvent, LicenseScanner } from '../scanners/scanners.types';
import type { SecondDisplay, SecondScreen } from '../screens/second-screen.types';

/**
 * Drops `readonly` from the operations so that a test can replace them.
 */
export type FakeDocuments = { -readonly [Name in keyof Documents]: Documents[Name] } & {
  /** What the person picks or photographs next; null backs out. */
  picked: PickedFile | null;
  /** Each picker that opened, by its operation's name. */
  readonly opened: { name: string; options?: PickDocumentOptions }[];
  readonly printCache: Map<string, string>;
  readonly printed: { html: string; jobName: string }[];
  readonly saved: { text: string; filename: string }[];
};

/** Has every operation. Delete one to play an older build. */
export function createFakeDocuments(): FakeDocuments {
  // Makes one picker per name, all sharing `picked`. The opening is recorded before the outcome,
  // so a cancelled picker appears in `opened` too. `picked` isn't used up: later pickers give the
  // same file until the test changes it.
  const picker = (name: string) => async (options?: PickDocumentOptions) => {
    fake.opened.push({ name, options });
    if (!fake.picked) throw documentCancelled();
    return fake.picked;
  };
  const fake: FakeDocuments = {
    picked: null,
    opened: [],
    printCache: new Map(),
    printed: [],
    saved: [],
    takePhoto: picker('takePhoto'),
    pickLogoImage: picker('pickLogoImage'),
    pickDocument: picker('pickDocument'),
    pickDocumentWithOptions: picker('pickDocumentWithOptions'),
    // Reading and writing both pass the key through `checkPrintCacheKey`, so a key is looked up in
    // the form in which it was stored. A key with no entry gives null.
    readPrintCache: async (key) => fake.printCache.get(checkPrintCacheKey(key)) ?? null,
    async writePrintCache(key, text) {
      fake.printCache.set(checkPrintCacheKey(key), text);
      return true;
    },
    printHtml: async (html, jobName) => void fake.printed.push({ html, jobName }),
    saveCsv: async (text, filename) => void fake.saved.push({ text, filename }),
  };
  return fake;
}

export interface FakeSecondScreen extends SecondScreen {
  /** Without one, `show` answers false. */
  displays: SecondDisplay[];
  shown: { displayId: number; session: object | null } | null;
}

export function createFakeSecondScreen(): FakeSecondScreen {
  const fake: FakeSecondScreen = {
    displays: [{ id: 2, name: 'Customer screen', width: 1280, height: 800 }],
    shown: null,
    listDisplays: async () => fake.displays,
    async show({ session, displayId }) {
      // Without a `displayId` the first display is taken. With the one default display, 2 finds
      // it, while 3 finds nothing, answers false and leaves `shown` as it was.
      const display = fake.displays.find(({ id }) => displayId === undefined || id === displayId);
      if (display) fake.shown = { displayId: display.id, session };
      return display !== undefined;
    },
    async update({ session }) {
      // Replaces the session but keeps the display; with nothing shown it changes nothing and
      // answers false.
      if (fake.shown) fake.shown = { ...fake.shown, session };
      return fake.shown !== null;
    },
    async dismiss() {
      // Read before clearing, so a second `dismiss` answers false.
      const wasShown = fake.shown !== null;
      fake.shown = null;
      return wasShown;
    },
  };
  return fake;
}

export interface FakeLicenseScanner extends LicenseScanner {
  /** Null while it is not armed. */
  epoch: string | null;
  /** Reports a scan under the armed epoch, or under the one given. */
  scan(barcode: string, members?: Partial<HidLicenseScanEvent>): void;
}

export function createFakeLicenseScanner(): FakeLicenseScanner {
  const scans = createListeners<HidLicenseScanEvent>();
  const fake: FakeLicenseScanner = {
    epoch: null,
    configure(enabled, epoch) {
      fake.epoch = enabled ? epoch : null;
    },
    clear() {
      fake.epoch = null;
    },
    subscribe: scans.subscribe,
    // `members` comes last and so overrides the defaults, for example to report a scan under an
    // epoch that has since been replaced.
    scan: (barcode, members) =>
      scans.emit({
        epoch: fake.epoch ?? '',
        barcode,
        inputDurationMs: 400,
        eventDurationMs: 900,
        quietMs: 500,
        ...members,
      }),
  };
  return fake;
}
