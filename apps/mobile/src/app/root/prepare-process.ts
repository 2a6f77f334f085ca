import { installMobileKovraRuntimeLogger } from '@brivel/api';
import { installLocalDemo } from '@brivel/demo';
import { syncProcessor } from '@brivel/offline';
import { refuseNewTotalOfPaidOrder } from '@brivel/payments';
import { mobilePrintQueue, printService, printTemplates, stationTemplates } from '@brivel/printing';
import { handInWebShellScreen } from '../common';
import { WebShellScreen } from '../web-shell';

/** For the entry points, before the first render and so before the first request. */
export function prepareProcess(): void {
  installLocalDemo();
  installMobileKovraRuntimeLogger();
  handInWebShellScreen(WebShellScreen);
  printTemplates.install(stationTemplates);
  syncProcessor.connectPrinting({
    print: printService.print,
    updateOrderMapping: (localOrderId, serverOrderId) =>
      mobilePrintQueue.updateOrderMapping(localOrderId, serverOrderId),
  });
  syncProcessor.connectPayments(refuseNewTotalOfPaidOrder);
}
