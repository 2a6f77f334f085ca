import { catalogRepository } from '@brivel/catalog';
import type { CartLineItem } from '@brivel/records';
import { notBelowZero } from '@brivel/sale-rules';
import { menuIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { openBundleOnTicket } from '../bundles/open-bundle';
import { writeCart } from '../cart-writes';
import { EDIT_BUNDLE, findLine } from './find-line';

export function createLineEditActions(context: RestaurantPosActionContext) {
  const { setCustomLineEdit, setMessage, setProductDetail } = context;

  async function editInProductSheet({ lineId, productId }: CartLineItem): Promise<void> {
    const waiting = { record: null, loading: true, editingLineId: lineId };
    setProductDetail(waiting);
    const menuId = menuIdOf(context.snapshotRef.current);
    // No stand-in here, as there is for a new line: saving it would strip the line of its options.
    const record = await catalogRepository.getProductById(productId, menuId).catch(() => null);
    if (context.productDetailRef.current !== waiting) return;
    setProductDetail(record && { ...waiting, record, loading: false });
    if (!record) setMessage('Could not load product details for this line.');
  }

  return {
    async onEditCartLine(lineId: string) {
      const line = findLine(context, lineId);
      if (!line) return;
      const lineType = line.lineType ?? 'product';
      if (lineType === 'bundle_child') return setMessage(EDIT_BUNDLE);
      if (lineType === 'bundle_parent') return openBundleOnTicket(context, line);
      if (lineType === 'custom') return setCustomLineEdit({ lineId, name: line.name, unitPrice: line.unitPrice });
      if (lineType === 'product' && line.productId > 0) return editInProductSheet(line);
      setMessage('This line cannot be edited from the product screen.');
    },

    onDismissCustomLineEdit: () => setCustomLineEdit(null),

    onConfirmCustomLineEdit(lineId: string, name: string, unitPrice: number) {
      const price = notBelowZero(unitPrice);
      const cart = context.ticketRef.current.cart.map((line) =>
        line.lineId === lineId ? { ...line, name: name.trim() || line.name, unitPrice: price, basePrice: price } : line,
      );
      setCustomLineEdit(null);
      if (writeCart(context, cart)) context.showReady();
    },
  };
}
