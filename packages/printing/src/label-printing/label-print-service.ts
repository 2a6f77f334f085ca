/*
 * Builds label jobs from cart lines, content or plain text and sends each through a preparation to
 * the one print queue. The methods differ in how they make the job; checks, printer choice and
 * layout belong to the preparations, and `deliverLabel` takes their promise and answers the
 * result. The service keeps no state of its own besides the queue and templates it is given.
 */
import { loadLabelSize } from '../label-settings/label-size';
import {
  buildCannabisLabelJob,
  buildPlainTextLabelJob,
  buildRestaurantFoodPrepLabelJob,
  buildRestaurantLabelJob,
} from '../labels/jobs/label-jobs';
import type {
  CannabisLabelContent,
  CannabisLabelPrintSettings,
  FoodPrepLabelContent,
  LabelJob,
  LabelStockProfile,
  StoredPrinter,
} from '../labels/label.types';
import { mobilePrintQueue, type PrintQueue } from '../queue/print-queue';
import { printersForJob } from '../settings/printers-for-job';
import { printTemplates, type PrintTemplates } from '../templates/template-port';
import type { PrintTemplateContext } from '../templates/template.types';
import { cannabisContentOf, restaurantContentOf, type LabelCartLine } from './cart-line-label';
import { deliverLabel } from './label-delivery';
import { labelPreparations } from './label-preparation';
import { printerTransportLabel } from './printer-address';
import { prepareRenderedLabel, renderTargetOf, type RenderedLabel } from './rendered-label';

/**
 * Passed in, so that a test can run the service with its own queue and template port.
 */
interface LabelPrintParts {
  readonly queue: PrintQueue;
  readonly templates: PrintTemplates;
}

type Profile = LabelStockProfile | null;

/**
 * A missing, zero or negative quantity prints one label: 2 gives 2, 0 gives 1.
 */
const copiesOf = ({ quantity = 1 }: LabelCartLine) => (quantity > 0 ? quantity : 1);
/**
 * An empty size counts as none: first the caller's, then the stored one, then 2x3.
 */
const givenOrStored = async (labelSize: string | undefined) => labelSize || (await loadLabelSize()) || '2x3';
/**
 * Has no 2x3 of its own: with no size given or stored, the job builder receives the empty value.
 */
const restaurantJobOf = async (line: LabelCartLine, labelSize: string | undefined) =>
  buildRestaurantLabelJob(restaurantContentOf(line), labelSize || (await loadLabelSize()));

/**
 * Every label of the device prints through here. A print answers a result, and fails only when the queue itself does.
 * A `requestId` is the hosted page's: under another one, an equal label is another label.
 */
export function createLabelPrintService({ queue, templates }: LabelPrintParts) {
  const prepare = labelPreparations(templates);

  // The preparation is already running when `deliverLabel` gets its promise, so a check that
  // throws, such as a missing licence, can still be answered as a failed result.
  const printJob = (job: LabelJob, copies = 1, requestId?: string) =>
    deliverLabel(queue, prepare.job(job, copies), requestId);

  // A `stockProfile` left out or null makes the preparation load the stored one, so callers need
  // not look it up.
  const printCannabisContent = (content: CannabisLabelContent, labelSize: string, copies = 1, stockProfile?: Profile) =>
    printJob({ ...buildCannabisLabelJob(content, labelSize), stockProfile }, copies);

  // For a line already known to be a restaurant's; it never looks at the business type. Repeats
  // are told apart by `requestId`.
  const printRestaurantCartLine = async (
    line: LabelCartLine,
    labelSize?: string,
    stockProfile?: Profile,
    requestId?: string,
  ) => printJob({ ...(await restaurantJobOf(line, labelSize)), stockProfile }, copiesOf(line), requestId);

  // In `getRenderTarget`, a printer left out means the configured one, which is why undefined and
  // null are kept apart.
  return {
    /** A `printer` of null asks for the Star fallback. Fails when there is nothing to print on. */
    getRenderTarget: async (job: LabelJob, printer?: StoredPrinter | null) =>
      renderTargetOf(templates, job, printer === undefined ? (await printersForJob('label')).printer : printer),

    printRenderedJob: (job: LabelJob, rendered: RenderedLabel, copies: number, requestId?: string) =>
      deliverLabel(queue, prepareRenderedLabel(templates, job, rendered, copies), requestId),

    printTemplateTest: (template: PrintTemplateContext, job: LabelJob) =>
      deliverLabel(queue, prepare.templateTest(template, job)),

    printRawZpl: (zpl: string, requestId?: string) => deliverLabel(queue, prepare.rawZpl(zpl), requestId),

    printJob,
    printRestaurantCartLine,

    /** `placeInRun` counts from 0, where a ticket's labels print one after the other. */
    async printCartLineLabel(
      line: LabelCartLine,
      businessType: string | null | undefined,
      restaurantName: string | null | undefined,
      labelSize: string,
      settings?: CannabisLabelPrintSettings | null,
      stockProfile?: Profile,
      placeInRun = 0,
    ) {
      // Content that comes back empty means that this isn't a cannabis line, and it gets a
      // restaurant label.
      const cannabis = cannabisContentOf(line, businessType, restaurantName, settings);
      const job = cannabis ? buildCannabisLabelJob(cannabis, labelSize) : await restaurantJobOf(line, labelSize);
      // `placeInRun` goes where other methods pass the `requestId`. Two equal lines of one ticket
      // have places 0 and 1, so the second isn't taken for a double tap.
      return deliverLabel(queue, prepare.job({ ...job, stockProfile }, copiesOf(line)), placeInRun);
    },

    /** Names the label printer and the way to it, or "none". */
    async detectTransport(): Promise<string> {
      const { printer } = await printersForJob('label');
      return printer ? printerTransportLabel(printer) : 'none';
    },

    printCannabisContent,

    // Food prep and plain text labels resolve their size before the job is built, so they always
    // have one.
    printRestaurantFoodPrepLabel: async (content: FoodPrepLabelContent, copies = 1, labelSize?: string) =>
      printJob(buildRestaurantFoodPrepLabelJob(content, await givenOrStored(labelSize)), copies),

    printPlainTextLabel: async (
      text: string,
      copies = 1,
      labelSize?: string,
      labelTextSize?: string,
      requestId?: string,
    ) => printJob(buildPlainTextLabelJob(text, await givenOrStored(labelSize), labelTextSize), copies, requestId),
  };
}

/**
 * The app's shared instance, on the device's shared queue. A second queue would not know what this
 * one has printed.
 */
export const labelPrintService = createLabelPrintService({
  queue: mobilePrintQueue,
  templates: printTemplates,
});
