/*
 * Offers the actions for one product as a grid of tiles and reports the chosen one to the parent,
 * which does the work. The product is also the open flag, since null renders nothing. A stock move
 * comes back as props: while it runs, the tiles and the footer button are disabled and a status
 * row shows, and its error text appears above the tiles.
 */
import type { StockRoom } from '@brivel/records';
import {
  Button,
  Grid,
  IconTile,
  makeStyles,
  Notice,
  Row,
  Sheet,
  space,
  Spinner,
  Text,
  Touchable,
  type IconName,
  type Tone,
} from '@brivel/ui';
import type { ProductBrowserItem } from '../browser/browser-props';

type ProductHandler = (product: ProductBrowserItem) => void;

/** An action without a handler is not offered. */
interface ProductActionsModalProps {
  readonly product: ProductBrowserItem | null;
  readonly movingStock: boolean;
  readonly stockMoveError: string | null;
  /**
   * The return value is ignored here; progress and failure are read from `movingStock` and
   * `stockMoveError`.
   */
  readonly onMoveStock?: (product: ProductBrowserItem, destination: StockRoom) => unknown;
  readonly onEditProduct?: ProductHandler;
  readonly onPrintLabel?: ProductHandler;
  readonly onOpenAvailability: ProductHandler;
  readonly onOpenQuickPrice: ProductHandler;
  readonly onClose: () => void;
}

export function ProductActionsModal({ product, movingStock, onMoveStock, ...props }: ProductActionsModalProps) {
  const styles = useStyles();
  // This return has to stay below `useStyles`, because hooks must run in the same order on every
  // render.
  if (!product) return null;

  // Without a handler this gives undefined, which React renders as nothing, so the tile is left
  // out rather than disabled.
  const tile = (label: string, icon: IconName, act: ProductHandler | undefined, tone: Tone = 'primary') =>
    act && (
      <Touchable key={label} aria-label={label} disabled={movingStock} onPress={() => act(product)} style={styles.tile}>
        <IconTile name={icon} tone={tone} size={44} />
        <Text variant="strong" align="center">
          {label}
        </Text>
      </Touchable>
    );
  // Gives undefined when there is no move handler, so that `tile` drops both stock tiles; a bare
  // closure would leave tiles that do nothing when pressed.
  const moveTo = (room: StockRoom) => onMoveStock && (() => void onMoveStock(product, room));

  return (
    <Sheet
      visible
      title={product.name || 'Product actions'}
      subtitle={onMoveStock && 'Move the entire product/batch. Only Sales Floor appears in POS and online ordering.'}
      onClose={props.onClose}
      closeLabel={null}
      footer={<Button variant="secondary" label="Close" disabled={movingStock} onPress={props.onClose} />}
    >
      <Notice kind="error" message={props.stockMoveError} />
      {movingStock && (
        <Row role="status">
          <Spinner />
          <Text tone="muted">Moving stock...</Text>
        </Row>
      )}
      {/* It takes the focus in the first tile's place, or a stray Enter would move the whole batch. */}
      <Grid columns={2} tabIndex={-1} style={styles.tiles}>
        {tile('Move to Back Stock', 'box', moveTo('BACK_STOCK'), 'warning')}
        {tile('Move to Waste', 'trash', moveTo('WASTE'), 'danger')}
        {tile('Edit Product', 'edit', props.onEditProduct)}
        {tile('Print label', 'label', props.onPrintLabel)}
        {tile('Availability', 'clock', props.onOpenAvailability)}
        {product.rldInventoryId
          ? tile('Product setup', 'sliders', props.onOpenQuickPrice)
          : tile('Quick price', 'dollar', props.onOpenQuickPrice)}
      </Grid>
    </Sheet>
  );
}

/**
 * The grid can hold focus through its tabIndex, and the zero outline width keeps a focus ring from
 * being drawn around the whole set of tiles.
 */
const useStyles = makeStyles((theme) => ({
  tiles: { outlineStyle: 'solid', outlineWidth: 0 },
  tile: {
    flexGrow: 1,
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.sm,
    paddingVertical: space.lg,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.border,
  },
}));
