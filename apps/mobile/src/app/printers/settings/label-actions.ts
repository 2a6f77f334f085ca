/*
 * Builds the handlers behind the label settings: form edits, saving the printer and the stock
 * setting, and the test prints. They read the shared store when called, so they work on the fields
 * as they stand at that moment. Edits change the store alone, while the save handlers also write
 * to storage. The TCP test goes straight to the typed address; the other tests hand a job to the
 * print service.
 */
import { tell } from '@brivel/core';
import {
  buildZplForPrinter,
  type CannabisLabelContent,
  type LabelContent,
  type LabelPrintResult,
  labelPrintService,
  type LabelSize,
  type LabelStockProfile,
  loadLabelStockProfile,
  type RestaurantLabelContent,
  saveLabelSize,
  saveLabelStockProfile,
  saveStoredPrinters,
  sendZplViaTcp,
} from '@brivel/printing';
import { portOf } from './connection-fields';
import { buildPrimaryPrinter, LABEL_MODELS, type LabelBrand, type LabelFields, withBrand } from './label-fields';
import { NOT_SAVED, type PrintersStore, tellFailure, whileBusy } from './printers-state';

const itemLabel = (name: string): RestaurantLabelContent => ({
  businessType: 'restaurant',
  productModel: { name },
  cartDetailsVariantModelList: [],
  cartDetailsAddOnModelList: [],
});

/**
 * The zero values are there on purpose: a label has to state them too, and the flow's test looks
 * for "CBDA: 0%" in the printed output.
 */
const COMPLIANCE_SAMPLE: CannabisLabelContent = {
  name: 'Sample Strain',
  businessType: 'cannabis',
  labelPrintType: 'normal',
  productCannabisModel: {
    thc: '20',
    thcA: '1',
    cbd: '0',
    cbdA: '0',
    weight: '3.5',
    barcodeId: 'SAMPLE-LOT',
    manufacturer: 'Sample Mfr',
    harvestDate: '2024-01-15',
    expirationDate: '2025-01-15',
  },
  basicInfo: { restaurantName: 'Sample Store' },
};

/**
 * A result that is not ok shows its own error text, while a rejected promise goes to tellFailure,
 * so both roads lead to a message titled "Failed". The dialog itself is not awaited.
 */
function report(test: Promise<LabelPrintResult>, confirmation: string): Promise<void> {
  return test.then(
    ({ ok, error = '' }) => void (ok ? tell('Sent', confirmation) : tell('Failed', error)),
    tellFailure('Failed'),
  );
}

export function createLabelActions(store: PrintersStore) {
  // The size comes from the store, so a choice that has not been saved already counts for a test
  // print. Without a choice the job uses 2.25x4.
  const jobOf = (content: LabelContent) => ({ labelSize: store.getState().labelSize || '2.25x4', content });

  /** Past the saved printer, the templates and the queue: it tells whether the address itself is right. */
  async function sendStraightTo(ip: string, label: LabelFields): Promise<LabelPrintResult> {
    const job = { ...jobOf(itemLabel('Test item')), stockProfile: await loadLabelStockProfile() };
    const { brand } = label;
    const printer = { printerType: 'Label Printer', brand, model: LABEL_MODELS[brand], connectionType: 'ip', ip };
    return sendZplViaTcp({ host: ip, port: portOf(label), zpl: buildZplForPrinter(job, printer) });
  }

  return {
    // The label is read again at the time of the edit, so two quick edits to different fields both
    // survive.
    editLabel: (change: Partial<LabelFields>) => store.setState({ label: { ...store.getState().label, ...change } }),
    chooseBrand: (brand: LabelBrand) => store.setState({ label: withBrand(store.getState().label, brand) }),
    chooseLabelSize: (labelSize: LabelSize | '') => store.setState({ labelSize }),
    editStockProfile: (stockProfile: LabelStockProfile) => store.setState({ stockProfile }),

    handleSave: () =>
      whileBusy(store, 'saving', tellFailure(NOT_SAVED), async () => {
        // Taken before the first await, so the printer and the size that get stored belong to the
        // same moment, whatever is typed meanwhile.
        const { label, labelSize } = store.getState();
        // The key is trimmed, and a blank one becomes null. Under GoDEX the comparison is false
        // and the result is null too, even if the form still holds a key.
        const apiKey = (label.brand === 'Zebra' && label.cloudKey.trim()) || null;
        await saveStoredPrinters([{ ...buildPrimaryPrinter(label), apiKey }]);
        // Set after the printer is stored, so a failed write leaves the earlier key on record as
        // the saved one.
        store.setState({ savedCloudKey: apiKey });
        await saveLabelSize(labelSize);
        void tell('Saved', 'Printer configuration stored on this device.');
      }),

    handleSaveStockProfile: () =>
      whileBusy(store, 'savingStock', tellFailure('Could not save label stock setting'), async () => {
        const { stockProfile, savedStock } = store.getState();
        const saved = await saveLabelStockProfile(stockProfile, savedStock);
        // The stored result becomes both the edited and the saved profile, and the next save
        // passes it along as its starting point.
        store.setState({ stockProfile: saved, savedStock: saved });
        void tell('Saved', 'Preprinted label stock setting saved for this tenant.');
      }),

    async handleTestTcp(): Promise<void> {
      const { label } = store.getState();
      const ip = label.ip.trim();
      if (ip) await report(sendStraightTo(ip, label), 'Test label sent over TCP.');
      else void tell('Address required', 'Enter the printer IP or hostname.');
    },

    handleTestService: () =>
      report(labelPrintService.printJob(jobOf(itemLabel('Service test')), 1), 'Print job submitted.'),

    handleCannabisSample: () =>
      report(labelPrintService.printJob(jobOf(COMPLIANCE_SAMPLE), 1), 'Compliance sample sent.'),
  };
}
