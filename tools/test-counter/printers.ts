import { type Paper, paperOf, type PaperProtocol } from './paper';
import { type PrinterPlace, type PrinterState, startPrinterPort } from './printer-port';

export type PaperPrinter = Awaited<ReturnType<typeof startPaperPrinter>>;
export type LabelPrinter = Awaited<ReturnType<typeof startLabelPrinter>>;

/** A receipt or kitchen printer with a cash drawer. It speaks ESC/POS until it is set to Star Line. */
export async function startPaperPrinter(place: PrinterPlace) {
  const papers: Paper[] = [];
  let protocol: PaperProtocol = 'escpos';
  let drawerPulses = 0;

  const printer = await startPrinterPort(place, (job, isCut) => {
    const paper = paperOf(job, protocol, isCut);
    drawerPulses += paper.drawerPulses;
    if (paper.text.trim() || paper.problem) papers.push(paper);
  });

  return {
    ...printer,
    /** Oldest first. A job that only opens the drawer leaves none. */
    papers,
    texts: () => papers.map(({ text }) => text),
    getState: () => ({ ...printer.getState(), protocol, drawerPulses }),
    set({ protocol: wanted = protocol, ...change }: Partial<PrinterState & { protocol: PaperProtocol }>): void {
      protocol = wanted;
      printer.set(change);
    },
  };
}

/** A ZPL printer. A label whose end never arrives is not printed. */
export async function startLabelPrinter(place: PrinterPlace) {
  const labels: string[] = [];

  const printer = await startPrinterPort(place, (job) => {
    for (const [label] of job.toString().matchAll(/\^XA.*?\^XZ/gs)) {
      // A format without a field only changes the printer's settings.
      if (!/\^F[OT]/.test(label)) continue;
      const copies = Number(/\^PQ(\d+)/.exec(label)?.[1] ?? 1);
      for (let copy = 0; copy < copies; copy++) labels.push(label);
    }
  });

  return {
    ...printer,
    /** The ZPL of each label that came out, oldest first. */
    labels,
  };
}
