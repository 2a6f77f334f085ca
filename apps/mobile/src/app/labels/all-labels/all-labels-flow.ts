import {
  createExclusive,
  createLatest,
  createStore,
  currentRegisterScope,
  isCannabisBusinessType,
  isLocalDemoActive,
} from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import {
  buildCartLineLabelZpl,
  DEFAULT_LABEL_STOCK_PROFILE,
  labelBlocksOf,
  labelPrintService,
  loadLabelSize,
  loadLabelStockProfile,
  loadStoredPrinters,
  pickDefaultZebraLabelPrinter,
  saveLabelSize,
  type CartLabelLine,
  type LabelSize,
  type LabelStockProfile,
  type StoredPrinter,
} from '@brivel/printing';
import {
  CHECKING_PRINTER,
  confirmPrinted,
  NO_PRINTER,
  type Orientation,
  type PrintMode,
  type ProductFacts,
  withOrientation,
} from '../sheet-parts/label-choices';
import {
  drawPreview,
  LOADING,
  printerForPreview,
  unbuiltPreview,
  type LabelPreview,
} from '../sheet-parts/label-preview';
import { assertPrintable, planLabels, totalOf, type PlannedLabel, type RunChoices } from './label-run';

export interface AllLabelsInputs {
  /** In the ticket's order. */
  readonly lines: readonly CartLabelLine[];
  readonly businessType: string | null | undefined;
  /** The seller on cannabis labels. */
  readonly restaurantName: string | null | undefined;
  readonly onClose: () => void;
}

export interface PreviewEntry {
  readonly name: string;
  readonly quantity: number;
  readonly preview: LabelPreview;
}

export interface AllLabelsState extends RunChoices {
  readonly mode: PrintMode;
  readonly selected: number;
  readonly isPrinting: boolean;
  /** Stays after a run that failed: printing again would repeat these. */
  readonly sent: number;
  readonly error: string | null;
  readonly printer: StoredPrinter | null;
  readonly printerStatus: string;
  readonly isReady: boolean;
  readonly previews: readonly PreviewEntry[];
}

export const isLocked = ({ isPrinting, sent }: AllLabelsState): boolean => isPrinting || sent > 0;

export function createAllLabelsFlow(first: AllLabelsInputs) {
  let inputs = first;
  /** Until then the size on show is only a default, which must not be saved over the store's own. */
  let isSizeSettled = false;
  let storedProfile: LabelStockProfile = DEFAULT_LABEL_STOCK_PROFILE;
  let previewKey = '';
  const openings = createLatest();
  const refreshes = createLatest();
  const run = createExclusive();
  const store = createStore<AllLabelsState>({
    lines: first.lines,
    grouping: 'product',
    overrides: {},
    labelSize: '2x3',
    stockProfile: DEFAULT_LABEL_STOCK_PROFILE,
    labelPrintType: 'normal',
    labelTextSize: 'normal',
    mode: 'quick',
    selected: 0,
    isPrinting: false,
    sent: 0,
    error: null,
    printer: null,
    printerStatus: CHECKING_PRINTER,
    isReady: false,
    previews: [],
  });

  async function previewOf({ job, settings }: PlannedLabel): Promise<LabelPreview> {
    const { labelSize, printer, stockProfile } = store.getState();
    const { businessType, restaurantName } = inputs;
    const kind = settings && isCannabisBusinessType(businessType) ? settings.labelPrintType : 'restaurant';
    try {
      const zpl = buildCartLineLabelZpl(
        job,
        businessType,
        restaurantName,
        labelSize,
        printerForPreview(printer),
        stockProfile,
        settings,
      );
      // The service draws the first of a set of stickers; the demo takes one label only.
      return drawPreview(isLocalDemoActive() ? (labelBlocksOf(zpl)[0] ?? zpl) : zpl, labelSize, kind);
    } catch (error) {
      return unbuiltPreview(error);
    }
  }

  function refreshPreviews(): void {
    const state = store.getState();
    if (!state.isReady) return;
    const labels = planLabels(state);
    const { businessType, restaurantName } = inputs;
    const key = JSON.stringify([
      businessType,
      restaurantName,
      state.labelSize,
      state.printer,
      state.stockProfile,
      labels,
    ]);
    if (key === previewKey) return;
    previewKey = key;

    const isCurrent = refreshes.begin();
    store.setState({ previews: labels.map(({ job: { name, quantity } }) => ({ name, quantity, preview: LOADING })) });
    async function draw(label: PlannedLabel, position: number): Promise<void> {
      const preview = await previewOf(label);
      if (!isCurrent()) return;
      store.setState({
        previews: store.getState().previews.map((entry, at) => (at === position ? { ...entry, preview } : entry)),
      });
    }
    labels.forEach((label, at) => void draw(label, at));
  }

  function change(next: Partial<AllLabelsState>): void {
    store.setState(next);
    refreshPreviews();
  }

  function chooseSize(labelSize: LabelSize): void {
    isSizeSettled = true;
    change({ labelSize });
  }

  async function takeStoredSize(isOpen: () => boolean): Promise<void> {
    const stored = await loadLabelSize();
    if (stored && isOpen() && !isSizeSettled) chooseSize(stored);
  }

  async function checkPrinter(isOpen: () => boolean): Promise<void> {
    try {
      const [transport, printers, stockProfile] = await Promise.all([
        labelPrintService.detectTransport(),
        loadStoredPrinters(),
        loadLabelStockProfile(),
      ]);
      const printerStatus = transport === 'none' ? NO_PRINTER : transport;
      if (!isOpen()) return;
      storedProfile = stockProfile;
      change({ printerStatus, printer: pickDefaultZebraLabelPrinter(printers), stockProfile, isReady: true });
    } catch (error) {
      if (isOpen())
        change({ printerStatus: `Printer check failed: ${errorMessage(error, 'unknown error')}`, isReady: true });
    }
  }

  async function sendAll(labels: readonly PlannedLabel[]): Promise<void> {
    const { businessType, restaurantName } = inputs;
    const scope = currentRegisterScope();
    labels.forEach(assertPrintable);
    if (!isSizeSettled) await takeStoredSize(() => true);
    isSizeSettled = true;
    // Read once: settings that arrive during the run must not make its labels differ.
    const { labelSize, isReady, stockProfile } = store.getState();
    // Before the settings are in, the default would print over the stock's artwork.
    const stock = isReady ? stockProfile : await loadLabelStockProfile();
    await saveLabelSize(labelSize);
    for (const [place, { job, settings }] of labels.entries()) {
      // The rest would come out at whoever has signed in meanwhile.
      if (currentRegisterScope() !== scope) throw new Error('The account or register changed.');
      const { ok, error } = await labelPrintService.printCartLineLabel(
        job,
        businessType,
        restaurantName,
        labelSize,
        settings,
        stock,
        place,
      );
      if (!ok) throw new Error(error || 'The printer could not accept this label.');
      store.setState({ sent: store.getState().sent + job.quantity });
    }
  }

  return {
    ...store,
    start() {
      const isOpen = openings.begin();
      void takeStoredSize(isOpen);
      void checkPrinter(isOpen);
      return () => {
        openings.cancel();
        refreshes.cancel();
      };
    },

    follow(next: AllLabelsInputs): void {
      inputs = next;
      change({ lines: next.lines });
    },

    choose: (choices: Partial<Pick<AllLabelsState, 'mode' | 'labelPrintType' | 'labelTextSize'>>) => change(choices),
    chooseGrouping: (grouping: RunChoices['grouping']) => change({ grouping, error: null }),
    chooseSize,
    chooseOrientation: (orientation: Orientation) =>
      change({ stockProfile: withOrientation(storedProfile, orientation) }),
    select: (selected: number) => store.setState({ selected, error: null }),
    override: (position: number, { weight, manufacturer }: ProductFacts) =>
      change({ overrides: { ...store.getState().overrides, [position]: { weight, manufacturer } } }),

    async print(): Promise<void> {
      const release = store.getState().sent === 0 && run.take();
      if (!release) return;
      const labels = planLabels(store.getState());
      store.setState({ isPrinting: true, error: null });
      try {
        await sendAll(labels);
        confirmPrinted(totalOf(labels));
        inputs.onClose();
      } catch (error) {
        const progress = `${store.getState().sent} of ${totalOf(labels)} labels sent.`;
        store.setState({
          error: `${progress} ${errorMessage(error, 'Printing failed.')} Check the printer before printing again.`,
        });
      } finally {
        release();
        store.setState({ isPrinting: false });
      }
    },

    close(): void {
      if (!run.isTaken()) inputs.onClose();
    },
  };
}

export type AllLabelsFlow = ReturnType<typeof createAllLabelsFlow>;
