import {
  InterfaceType,
  StarConnectionSettings,
  StarPrinter as LibraryPrinter,
  StarSpoolJobSettings,
  StarXpandCommand,
} from 'react-native-star-io10';
import type { StarDocument, StarOperation, StarPrinter, StarPrinters } from '../printers/star.types';
import { withoutPadding } from '../tcp/tcp';

const { Printer } = StarXpandCommand;
const ALIGNMENTS = { left: Printer.Alignment.Left, center: Printer.Alignment.Center, right: Printer.Alignment.Right };

function add(paper: StarXpandCommand.PrinterBuilder, operation: StarOperation): StarXpandCommand.PrinterBuilder {
  switch (operation.type) {
    case 'internationalCharacter':
      return paper.styleInternationalCharacter(Printer.InternationalCharacterType.Usa);
    case 'characterSpace':
      return paper.styleCharacterSpace(operation.value);
    case 'align':
      return paper.styleAlignment(ALIGNMENTS[operation.value]);
    case 'size':
      return paper.styleMagnification(new StarXpandCommand.MagnificationParameter(operation.width, operation.height));
    case 'bold':
      return paper.styleBold(operation.value);
    case 'text':
      // A guest's name or note must not be able to give the printer a command.
      return paper.actionPrintText(operation.value.replaceAll('\r\n', '\n').replace(/[^\n -~\u00a0-\uffff]/g, ' '));
    case 'qr':
      return paper.actionPrintQRCode(
        new Printer.QRCodeParameter(operation.value)
          .setModel(Printer.QRCodeModel.Model2)
          .setLevel(Printer.QRCodeLevel.M)
          .setCellSize(operation.cellSize),
      );
    case 'barcode':
      return paper.actionPrintBarcode(
        new Printer.BarcodeParameter(operation.value, Printer.BarcodeSymbology.Code128)
          .setBarDots(operation.dots)
          .setHeight(operation.height)
          .setPrintHri(true),
      );
    case 'feed':
      return paper.actionFeedLine(operation.lines);
    case 'cut':
      return paper.actionCut(Printer.CutType.Partial);
  }
}

async function buildCommand({ printableAreaMm, operations, openDrawer }: StarDocument): Promise<string> {
  const document = new StarXpandCommand.DocumentBuilder();
  if (printableAreaMm !== undefined) document.settingPrintableArea(printableAreaMm);
  if (operations) document.addPrinter(operations.reduce(add, new StarXpandCommand.PrinterBuilder()));
  if (openDrawer) {
    document.addDrawer(new StarXpandCommand.DrawerBuilder().actionOpen(new StarXpandCommand.Drawer.OpenParameter()));
  }
  return new StarXpandCommand.StarXpandCommandBuilder().addDocument(document).getCommands();
}

function createPrinter(host: string): StarPrinter {
  const settings = new StarConnectionSettings();
  settings.interfaceType = InterfaceType.Lan;
  settings.identifier = withoutPadding(host);
  settings.autoSwitchInterface = false;
  const library = new LibraryPrinter(settings);

  function timed(): LibraryPrinter {
    const { openTimeout, printTimeout, getStatusTimeout } = printer;
    return Object.assign(library, { openTimeout, printTimeout, getStatusTimeout });
  }

  const printer: StarPrinter = {
    openTimeout: library.openTimeout,
    printTimeout: library.printTimeout,
    getStatusTimeout: library.getStatusTimeout,
    get information() {
      return library.information;
    },
    // The library's own: setting one of its members is what turns the scanner on.
    inputDeviceDelegate: library.inputDeviceDelegate,
    open: () => timed().open(),
    close: () => library.close(),
    dispose: () => library.dispose(),
    async print(command, spool) {
      // The library goes by the count of its arguments, so an absent second one can't be passed on.
      if (spool) {
        return timed().print(command, new StarSpoolJobSettings(spool.isRetryEnabled, spool.timeoutSeconds, spool.note));
      }
      await timed().print(command);
      return undefined;
    },
    printRawData: (bytes) => timed().printRawData(Array.from(bytes)),
    getStatus: () => timed().getStatus(),
  };
  return printer;
}

export const starPrinters: StarPrinters = { createPrinter, buildCommand };
