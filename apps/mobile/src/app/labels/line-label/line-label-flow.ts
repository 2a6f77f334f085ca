import { withRldCannabisAliases } from '@brivel/cannabis';
import { createExclusive, createLatest, createStore } from '@brivel/core';
import { errorMessage, textOf } from '@brivel/core/values';
import {
  DEFAULT_LABEL_STOCK_PROFILE,
  labelBlocksOf,
  loadLabelSize,
  loadLabelStockProfile,
  loadStoredPrinters,
  pickDefaultZebraLabelPrinter,
  saveLabelSize,
  type CannabisLabelPrintSettings,
  type LabelSize,
  type LabelStockProfile,
  type StoredPrinter,
} from '@brivel/printing';
import type { CannabisRecord } from '@brivel/records';
import { POS_POLICY_COPY, validateLabelCopies } from '@brivel/sale-rules';
import {
  CHECKING_PRINTER,
  confirmPrinted,
  factsOf,
  isPositiveWeight,
  NO_PRINTER,
  type LabelChoices,
  type Orientation,
  type PrintMode,
  type ProductFacts,
  type TextSize,
  withOrientation,
} from '../sheet-parts/label-choices';
import {
  drawPreview,
  failedPreview,
  LOADING,
  printerForPreview,
  unbuiltPreview,
  type LabelPreview,
} from '../sheet-parts/label-preview';

export interface LineLabelInputs {
  readonly visible: boolean;
  readonly initialCopies: number;
  readonly initialMode?: PrintMode;
  /** For a product without a cannabis record. */
  readonly previewKind: 'normal' | 'restaurant';
  /** Turns on every cannabis control. */
  readonly cannabisModel?: CannabisRecord | null;
  /** What the scale put into the bag. A weight that was once saved for the product is that of another bag. */
  readonly bagWeight?: string;
  /** Saves the product's own label weight; an empty text removes it. */
  readonly onSaveWeight?: (weight: string) => Promise<unknown>;
  /** Null when there is nothing to label. */
  readonly buildPreviewZpl: (
    labelSize: LabelSize,
    printer: StoredPrinter | null,
    stockProfile: LabelStockProfile,
    settings: CannabisLabelPrintSettings | undefined,
  ) => string | null;
  readonly onCancel: () => void;
  /** Fails with a sentence for the cashier. After a success the caller hides the sheet. */
  readonly onPrint: (
    copies: number,
    labelSize: LabelSize,
    settings: CannabisLabelPrintSettings | undefined,
    stockProfile: LabelStockProfile,
  ) => Promise<unknown>;
}

export interface LineLabelState extends LabelChoices, ProductFacts {
  readonly copies: string;
  readonly mode: PrintMode;
  readonly savedWeight: string;
  readonly isBusy: boolean;
  readonly error: string | null;
  readonly printer: StoredPrinter | null;
  readonly printerStatus: string;
  readonly isReady: boolean;
  readonly preview: LabelPreview;
  /** Which of a set of three the preview shows, from 0. */
  readonly sticker: number;
}

const WEIGHT_NEEDED = 'Enter a positive weight in grams.';
const NOTHING_TO_SHOW = failedPreview('This item does not have enough label data to preview.');

function freshForm({ initialCopies, initialMode = 'quick', cannabisModel, bagWeight = '' }: LineLabelInputs) {
  const { weight, manufacturer } = factsOf(cannabisModel);
  return {
    copies: String(initialCopies),
    mode: initialMode,
    labelPrintType: 'normal',
    labelTextSize: 'normal',
    weight: bagWeight || weight,
    manufacturer,
    savedWeight: textOf(withRldCannabisAliases(cannabisModel)?.defaultLabelWeight),
    error: null,
  } as const;
}

const statusOf = (printer: StoredPrinter | null) =>
  printer ? printer.deviceName || printer.model || printer.brand || 'Configured label printer' : NO_PRINTER;

export function createLineLabelFlow(first: LineLabelInputs) {
  let inputs: LineLabelInputs = { ...first, visible: false };
  /** Until then the size on show is only a default, which must not be saved over the store's own. */
  let isSizeSettled = false;
  let storedProfile: LabelStockProfile = DEFAULT_LABEL_STOCK_PROFILE;
  let previewKey = '';
  const showings = createLatest();
  const previews = createLatest();
  const work = createExclusive();
  const store = createStore<LineLabelState>({
    ...freshForm(first),
    labelSize: '2x3',
    stockProfile: DEFAULT_LABEL_STOCK_PROFILE,
    isBusy: false,
    printer: null,
    printerStatus: CHECKING_PRINTER,
    isReady: false,
    preview: LOADING,
    sticker: 0,
  });

  function labelSettings(): CannabisLabelPrintSettings | undefined {
    const { labelPrintType, labelTextSize, weight, manufacturer } = store.getState();
    return inputs.cannabisModel ? { labelPrintType, labelTextSize, weight, manufacturer } : undefined;
  }

  function missingFact(): string | null {
    const { weight, manufacturer } = store.getState();
    if (!inputs.cannabisModel) return null;
    if (!isPositiveWeight(weight)) return WEIGHT_NEEDED;
    return manufacturer.trim() ? null : 'Enter a manufacturer before printing.';
  }

  /** The ZPL to draw, or what to show in its place. */
  function previewSource(): string | LabelPreview {
    const { isReady, labelSize, printer, stockProfile } = store.getState();
    if (!inputs.visible || !isReady) return LOADING;
    const missing = missingFact();
    if (missing) return failedPreview(missing);
    try {
      return (
        inputs.buildPreviewZpl(labelSize, printerForPreview(printer), stockProfile, labelSettings()) || NOTHING_TO_SHOW
      );
    } catch (error) {
      return unbuiltPreview(error);
    }
  }

  async function refreshPreview(): Promise<void> {
    const { labelSize, labelPrintType, sticker } = store.getState();
    const kind = inputs.cannabisModel ? labelPrintType : inputs.previewKind;
    const source = previewSource();
    const key = JSON.stringify([source, labelSize, kind, sticker]);
    if (key === previewKey) return;
    previewKey = key;

    const isCurrent = previews.begin();
    if (typeof source !== 'string') return store.setState({ preview: source });
    store.setState({ preview: LOADING });
    const block = labelBlocksOf(source)[labelSize === '2x1' && kind === 'normal' ? sticker : 0] ?? source;
    const preview = await drawPreview(block, labelSize, kind);
    if (isCurrent()) store.setState({ preview });
  }

  function change(next: Partial<LineLabelState>): void {
    store.setState(next);
    void refreshPreview();
  }

  async function loadSettings(): Promise<void> {
    const isCurrent = showings.begin();
    isSizeSettled = false;
    try {
      const [printers, stockProfile, size] = await Promise.all([
        loadStoredPrinters(),
        loadLabelStockProfile(),
        loadLabelSize(),
      ]);
      if (!isCurrent()) return;
      const printer = pickDefaultZebraLabelPrinter(printers);
      storedProfile = stockProfile;
      // A slow service may answer after another size was chosen.
      const labelSize = (!isSizeSettled && size) || store.getState().labelSize;
      isSizeSettled ||= size !== '';
      change({ printer, printerStatus: statusOf(printer), stockProfile, isReady: true, labelSize });
    } catch {
      if (isCurrent()) change({ printerStatus: 'Printer check failed', isReady: true });
    }
  }

  async function whileBusy(fallback: string, task: () => Promise<void>): Promise<void> {
    const release = work.take();
    if (!release) return;
    store.setState({ isBusy: true, error: null });
    try {
      await task();
    } catch (error) {
      store.setState({ error: errorMessage(error, fallback) });
    } finally {
      release();
      store.setState({ isBusy: false });
    }
  }

  return {
    ...store,
    start: () => () => {
      inputs = { ...inputs, visible: false };
      showings.cancel();
      previews.cancel();
    },

    follow(next: LineLabelInputs): void {
      const before = inputs;
      inputs = next;
      if (!next.visible) {
        showings.cancel();
        if (before.visible) change({ isReady: false });
        return;
      }
      // By value: the ticket's records are refreshed every minute, and that must not undo what was typed.
      const form = freshForm(next);
      if (!before.visible || JSON.stringify(form) !== JSON.stringify(freshForm(before))) store.setState(form);
      if (!before.visible) void loadSettings();
      void refreshPreview();
    },

    edit: (fields: Partial<Pick<LineLabelState, 'copies' | 'mode' | 'labelPrintType' | 'weight' | 'manufacturer'>>) =>
      change({ ...fields, error: null }),
    chooseTextSize: (labelTextSize: TextSize) => change({ labelTextSize }),
    chooseSticker: (sticker: number) => change({ sticker }),
    chooseSize(labelSize: LabelSize): void {
      isSizeSettled = true;
      change({ labelSize });
    },
    chooseOrientation: (orientation: Orientation) =>
      change({ stockProfile: withOrientation(storedProfile, orientation) }),

    retryPreview(): void {
      previewKey = '';
      void refreshPreview();
    },

    async submit(): Promise<void> {
      if (work.isTaken()) return;
      const copies = validateLabelCopies(store.getState().copies);
      if (copies === null) return store.setState({ error: POS_POLICY_COPY.invalidLabelCount });
      const missing = missingFact();
      if (missing) return store.setState({ error: missing });

      const { onPrint } = inputs;
      const settings = labelSettings();
      await whileBusy('Label print failed.', async () => {
        const stored = isSizeSettled ? '' : await loadLabelSize();
        if (stored) change({ labelSize: stored });
        const { labelSize, isReady, stockProfile } = store.getState();
        // Before the settings are in, the default would print over the stock's artwork.
        const stock = isReady ? stockProfile : await loadLabelStockProfile();
        await saveLabelSize(labelSize);
        await onPrint(copies, labelSize, settings, stock);
        confirmPrinted(copies);
      });
    },

    async saveWeight(): Promise<void> {
      const { onSaveWeight } = inputs;
      const weight = store.getState().weight.trim();
      if (work.isTaken() || !onSaveWeight) return;
      if (weight && !isPositiveWeight(weight)) return store.setState({ error: WEIGHT_NEEDED });
      await whileBusy('Could not save the default weight.', async () => {
        await onSaveWeight(weight);
        store.setState({ savedWeight: weight });
      });
    },

    close(): void {
      if (work.isTaken()) return;
      previews.cancel();
      inputs.onCancel();
    },
  };
}

export type LineLabelFlow = ReturnType<typeof createLineLabelFlow>;
