/*
 * Plays network printers in memory. Every printer made by one factory shares its `calls`, `jobs`,
 * `status` and `before`, while each has its own connection state. A call passes through `begin`,
 * which records it and lets the test hold or fail it, before it changes or prints anything.
 */
import { starCannotSpool, starNotOpened } from '../printers/star-errors';
import type {
  StarDocument,
  StarPrinter,
  StarPrinters,
  StarPrinterStatus,
  StarSpoolJobSettings,
} from '../printers/star.types';

export type StarCall = 'open' | 'close' | 'dispose' | 'print' | 'printRawData' | 'getStatus';

export interface FakeStarPrinter extends StarPrinter {
  readonly host: string;
  /** Set it to false to lose the connection. */
  isOpen: boolean;
}

export interface FakeStarPrinters extends StarPrinters {
  /** Every printer object made, oldest first. Its `inputDeviceDelegate` plays the scanner. */
  readonly printers: FakeStarPrinter[];
  /** Every call as it began: "open 10.0.0.9". */
  readonly calls: string[];
  /**
   * Jobs of all printers in order; `print` fills `document`, and `printRawData` fills `bytes`.
   */
  readonly jobs: { host: string; document?: StarDocument; bytes?: Uint8Array; spool?: StarSpoolJobSettings }[];
  status: StarPrinterStatus;
  hasSpooler: boolean;
  /** Runs at the start of each call: throw to fail it, or answer a promise to hold it. */
  before: (call: StarCall, printer: FakeStarPrinter) => unknown;
}

export function createFakeStarPrinters(): FakeStarPrinters {
  function createPrinter(host: string): FakeStarPrinter {
    async function begin(call: StarCall, needsConnection = false): Promise<void> {
      fake.calls.push(`${call} ${host}`);
      await fake.before(call, printer);
      // Checked after `before` has settled, so a test can drop the connection there, while the
      // call is held, and the call then fails.
      if (needsConnection && !printer.isOpen) throw starNotOpened();
    }
    // The state changes only once `begin` succeeds: a failed `open` leaves a closed printer
    // closed, and a failed `close` leaves an open one open.
    const leave = (call: StarCall, isOpen: boolean) => async () => {
      await begin(call);
      printer.isOpen = isOpen;
    };

    const printer: FakeStarPrinter = {
      host,
      isOpen: false,
      openTimeout: 10_000,
      printTimeout: 30_000,
      getStatusTimeout: 5000,
      // A getter, so it follows `isOpen` at each read and is undefined without a connection.
      get information() {
        return printer.isOpen ? { model: 'mC_Print3', emulation: 'StarPRNT' } : undefined;
      },
      inputDeviceDelegate: {},
      open: leave('open', true),
      close: leave('close', false),
      dispose: leave('dispose', false),
      async print(command, spool) {
        await begin('print', true);
        if (spool && !fake.hasSpooler) throw starCannotSpool();
        // `push` returns the new length, which serves as the job's id. After two jobs of either
        // kind, a spooled one gets 3; an unspooled one is recorded but answers undefined.
        const jobId = fake.jobs.push({ host, document: JSON.parse(command), spool });
        return spool ? jobId : undefined;
      },
      async printRawData(bytes) {
        await begin('printRawData', true);
        // Copied, so that a caller who reuses its buffer doesn't alter the recorded job.
        fake.jobs.push({ host, bytes: Uint8Array.from(bytes) });
      },
      async getStatus() {
        await begin('getStatus', true);
        return fake.status;
      },
    };
    fake.printers.push(printer);
    return printer;
  }

  const fake: FakeStarPrinters = {
    printers: [],
    calls: [],
    jobs: [],
    status: { coverOpen: false, paperEmpty: false, hasError: false },
    hasSpooler: true,
    before: () => undefined,
    createPrinter,
    // The command is plain JSON, which `print` parses back; text from elsewhere that isn't JSON
    // makes `print` reject.
    buildCommand: async (document) => JSON.stringify(document),
  };
  return fake;
}
