import { withCannabisFields } from '@brivel/api';
import { rldProductName } from '@brivel/cannabis';
import { catalogEditRepository, productCannabisRecord } from '@brivel/catalog';
import { errorMessage } from '@brivel/core/values';
import { applyCannabisLabelDateDefaults, completeCannabisLabelRecord, labelPrintService } from '@brivel/printing';
import type { CannabisRecord, CartLineItem } from '@brivel/records';
import { menuIdOf, storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCartActions } from '../actions.types';
import { findLine } from './find-line';

type PrintLineLabel = RestaurantPosCartActions['onPrintCartLineLabel'];

const NO_LABELS = 'Line labels are available with a configured Zebra printer.';
const DATES_NOT_SAVED = 'Could not save the generated harvest and expiration dates. Label was not printed.';
const PRINT_FAILED = 'Label print failed.';

const hasMadeUpDate = (dated: ReturnType<typeof applyCannabisLabelDateDefaults>) =>
  dated.generatedHarvestDate || dated.generatedExpirationDate;

function withRecord(line: CartLineItem, record: CannabisRecord): CartLineItem {
  return {
    ...line,
    ...(line.productCannabisModel && { productCannabisModel: record }),
    ...(line.productCannabis && { productCannabis: record }),
  };
}

export function createLabelWeightKeeper(
  context: RestaurantPosActionContext,
): RestaurantPosCartActions['onLabelWeightSaved'] {
  return (productId, defaultLabelWeight) => {
    // A payment that has begun would find another cart, and drop its result.
    if (context.orderMutationInFlightRef.isTaken()) return;
    const { cart } = context.ticketRef.current;
    context.stampTicket({
      cart: cart.map((line) => {
        const record = line.productId === productId && productCannabisRecord(line);
        return record ? withRecord(line, { ...record, defaultLabelWeight }) : line;
      }),
    });
  };
}

export function createLineLabelPrinter(context: RestaurantPosActionContext): PrintLineLabel {
  const { snapshotRef, setError, setMessage } = context;

  /**
   * A date that was made up for one label must be the same on the next, so the product has it before anything prints.
   * It gets nothing else from the line, whose stock and package may be older.
   */
  async function takeDates({ lineId, productId }: CartLineItem, record: CannabisRecord): Promise<CannabisRecord> {
    const storeId = storeIdOf(snapshotRef.current);
    const menuId = menuIdOf(snapshotRef.current);
    if (!storeId || !menuId) throw new Error(DATES_NOT_SAVED);
    try {
      const product = await catalogEditRepository.fetchProduct(productId);
      const own = productCannabisRecord(product) ?? record;
      const known = applyCannabisLabelDateDefaults(own);
      const { harvestDate, expirationDate } = known.cannabis;
      if (hasMadeUpDate(known)) {
        const changed = withCannabisFields({ ...product, productCannabisModel: own }, { harvestDate, expirationDate });
        await catalogEditRepository.updateProduct(storeId, menuId, productId, changed);
      }
      const lacking = applyCannabisLabelDateDefaults(record);
      const dated = {
        ...record,
        ...(lacking.generatedHarvestDate && { harvestDate }),
        ...(lacking.generatedExpirationDate && { expirationDate }),
      };
      // A payment that has begun since would find another cart, and drop its result.
      if (findLine(context, lineId) && !context.orderMutationInFlightRef.isTaken()) {
        const { cart } = context.ticketRef.current;
        context.stampTicket({ cart: cart.map((line) => (line.lineId === lineId ? withRecord(line, dated) : line)) });
      }
      return dated;
    } catch (cause) {
      throw new Error(DATES_NOT_SAVED, { cause });
    }
  }

  async function send(...[lineId, copies, labelSize, settings, stockProfile]: Parameters<PrintLineLabel>) {
    const line = findLine(context, lineId);
    if (!line) throw new Error('The cart line changed. Open the label again.');
    const snapshot = snapshotRef.current;
    const quantity = copies ?? line.quantity;
    const record = productCannabisRecord(line);
    if (!record || snapshot?.storeContext?.businessType !== 'cannabis') {
      return labelPrintService.printRestaurantCartLine({ ...line, quantity }, labelSize, stockProfile);
    }

    const dated = hasMadeUpDate(applyCannabisLabelDateDefaults(record)) ? await takeDates(line, record) : record;
    return labelPrintService.printCannabisContent(
      {
        businessType: 'cannabis',
        name: rldProductName(record, line.name),
        labelSize: labelSize ?? '',
        labelPrintType: settings?.labelPrintType,
        labelTextSize: settings?.labelTextSize,
        productCannabisModel: completeCannabisLabelRecord(dated, settings).cannabis,
        basicInfo: { restaurantName: snapshot.restaurantName },
      },
      labelSize ?? '',
      quantity > 0 ? quantity : 1,
      stockProfile,
    );
  }

  return async (...label) => {
    const businessType = snapshotRef.current?.storeContext?.businessType ?? '';
    if (!['restaurant', 'cannabis', 'retail'].includes(businessType)) {
      setMessage(NO_LABELS);
      throw new Error(NO_LABELS);
    }
    setMessage('Sending label…');
    setError(null);
    try {
      const { ok, error } = await send(...label);
      if (!ok) throw new Error(error || PRINT_FAILED);
      setMessage('Label print job sent.');
    } catch (error) {
      setMessage(null);
      setError(errorMessage(error, PRINT_FAILED));
      throw error;
    }
  };
}
