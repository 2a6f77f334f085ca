/*
 * Each piece of hardware is wrapped so that a call first asks `isShut` and then goes to `real` or
 * fails in the way its callers expect: printers reject, card calls resolve with an error, and
 * sockets come from a TCP that can't connect. Calls that cancel, disconnect or dispose go straight
 * through. Printer jobs also pass through one shared job order, and sockets are remembered so that
 * they can be destroyed together.
 */
import type { CardError, CardReader, KeyedCard } from './cards/cards.types';
import type { Device, Tcp, TcpSocket } from './device.types';
import { createJobOrder } from './printers/one-job-at-a-time';
import type { AttachedPrinters } from './printers/printers.types';
import type { StarPrinter, StarPrinters } from './printers/star.types';
import { createTcp } from './tcp/tcp';

export type Hardware = Pick<Device, 'tcp' | 'printers' | 'starPrinters' | 'cardReader' | 'keyedCard'>;

/**
 * Serves as the card calls' answer, and its message as the text of the errors that printers and
 * sockets give.
 */
const SHUT: CardError = { code: 'LocalDemo', message: 'The demo does not use real printers, scales or card readers.' };

/**
 * Built by the same `createTcp`, so a caller gets an ordinary socket that reports its failure and
 * needs no special case.
 */
const shutTcp = createTcp(() => {
  throw new Error(SHUT.message);
});

/**
 * The shop's hardware behind one gate. While that is shut nothing is sent, opened or charged; what only ends or
 * releases something still passes. `real` is read at each use.
 */
export function gateHardware(real: Hardware): Hardware & Pick<Device, 'hardwareGate'> {
  // Sockets that have not closed yet, for `closeSockets`.
  const sockets = new Set<TcpSocket>();
  const inJobOrder = createJobOrder();
  let isShut = () => false;

  // The gate is asked at each call, not when the wrapper is made, so an object fetched earlier
  // obeys a gate that shuts later.
  const failing =
    <Args extends unknown[], Result>(call: (...args: Args) => Promise<Result>) =>
    (...args: Args) =>
      isShut() ? Promise.reject(new Error(SHUT.message)) : call(...args);
  const answering =
    <Args extends unknown[], Answer>(call: (...args: Args) => Promise<Answer>) =>
    async (...args: Args) =>
      isShut() ? { error: SHUT } : call(...args);

  const tcp: Tcp = {
    connect(target) {
      // Decided once per connection: shutting the gate leaves a socket that is already open alone,
      // and `closeSockets` is what ends it.
      const socket = (isShut() ? shutTcp : real.tcp).connect(target);
      sockets.add(socket);
      socket.on('close', () => sockets.delete(socket));
      return socket;
    },
  };

  // An operation that the device lacks must stay undefined, because callers detect it by its
  // absence; hence the `&&` before each optional one.
  const gatePrinters = (printers: AttachedPrinters): AttachedPrinters => ({
    ...printers,
    printBase64: failing(printers.printBase64),
    printBluetoothBase64: printers.printBluetoothBase64 && failing(printers.printBluetoothBase64),
    printBuiltInPrinterBase64: printers.printBuiltInPrinterBase64 && failing(printers.printBuiltInPrinterBase64),
    ensureUsbPermission: printers.ensureUsbPermission && failing(printers.ensureUsbPermission),
  });

  // Changed in place: the caller sets the time-outs on the very object that reads them.
  const gateStarPrinter = (printer: StarPrinter): StarPrinter =>
    Object.assign(printer, {
      open: failing(printer.open.bind(printer)),
      print: failing(printer.print.bind(printer)),
      printRawData: failing(printer.printRawData.bind(printer)),
      getStatus: failing(printer.getStatus.bind(printer)),
    });

  // `dispose` is not among the replaced methods, so an opened printer can be released while the
  // gate is shut. `buildCommand` passes too.
  const gateStar = (star: StarPrinters): StarPrinters => ({
    createPrinter: (host) => gateStarPrinter(star.createPrinter(host)),
    buildCommand: (document) => star.buildCommand(document),
  });

  const cardReader: CardReader = {
    // A getter, since a copied value would stay as it was when the gate was built.
    get isAvailable() {
      return real.cardReader.isAvailable;
    },
    configure: (settings) => real.cardReader.configure(settings),
    readerHostTokenProvider: () => real.cardReader.readerHostTokenProvider(),
    initialize: answering(() => real.cardReader.initialize()),
    isInitialized: () => real.cardReader.isInitialized(),
    subscribe: (listener) => real.cardReader.subscribe(listener),
    discoverReaders: answering((params) => real.cardReader.discoverReaders(params)),
    cancelDiscovering: () => real.cardReader.cancelDiscovering(),
    connectReader: answering((params) => real.cardReader.connectReader(params)),
    getConnectedReader: () => real.cardReader.getConnectedReader(),
    disconnectReader: () => real.cardReader.disconnectReader(),
    clearCredentials: () => real.cardReader.clearCredentials(),
    getOfflineStatus: () => real.cardReader.getOfflineStatus(),
    createPaymentIntent: answering((params) => real.cardReader.createPaymentIntent(params)),
    retrievePaymentIntent: answering((secret) => real.cardReader.retrievePaymentIntent(secret)),
    collectPaymentMethod: answering((intent) => real.cardReader.collectPaymentMethod(intent)),
    confirmPaymentIntent: answering((intent) => real.cardReader.confirmPaymentIntent(intent)),
    // Cancelling must work behind a shut gate, or a payment begun before it shut could not be
    // called off.
    cancelCollectPaymentMethod: () => real.cardReader.cancelCollectPaymentMethod(),
    cancelConfirmPaymentIntent: () => real.cardReader.cancelConfirmPaymentIntent(),
  };

  const keyedCard: KeyedCard = {
    get isAvailable() {
      return real.keyedCard.isAvailable;
    },
    init: answering((settings) => real.keyedCard.init(settings)),
    present: answering(() => real.keyedCard.present()),
    confirm: answering(() => real.keyedCard.confirm()),
    lookUp: (payment) => real.keyedCard.lookUp(payment),
  };

  return {
    tcp,
    // The wrappers are made anew at each read, but `inJobOrder` is made once per gate, so jobs
    // from separate reads still share their queues.
    get printers() {
      // The gate is asked when a job's turn has come, not when it joined the queue.
      return real.printers && inJobOrder(gatePrinters(real.printers));
    },
    get starPrinters() {
      return real.starPrinters && gateStar(real.starPrinters);
    },
    cardReader,
    keyedCard,
    hardwareGate: {
      // Replaces the earlier condition. Until the first call the gate is open.
      shutWhile(condition) {
        isShut = condition;
      },
      // A closing socket removes itself from the set, which a `Set` allows during `forEach`.
      closeSockets: () => sockets.forEach((socket) => socket.destroy()),
    },
  };
}
