import { useStore } from '@brivel/core';
import { isCannabisBusiness, POS_VIRTUAL_CATEGORY_KEYPAD, POS_VIRTUAL_CATEGORY_PACK_DEALS } from '@brivel/sale-rules';
import { Badge, Row, space, Text, useLayout } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { FinePrint } from '../fine-print';
import { GuestSummary, guestNameOf } from '../order-setup/guest-summary';
import { RestaurantCheckSummary } from '../order-setup/restaurant-check-summary';
import { useRegisterFields } from '../sale-register';
import { HeaderButton } from './header-button';
import type { OfSale } from './sale-screen-flow';
import { StatusLines } from './status-lines';

/** From here on the open check or the guest fits between the title and the buttons, and the products gain its line. */
const CHECK_IN_HEADER_MIN_WIDTH = 1120;
/** Here the check is cut short there, which a low screen puts up with. */
const LOW_TABLET_MIN_WIDTH = 960;

/** A lower screen, as of a card terminal or a small tablet, would show half a row of products. */
const AMPLE_MIN_HEIGHT = 700;

export function SaleHeader({ sale }: OfSale) {
  const { register, workspace } = sale;
  const { isSplit, isShort, width, height } = useLayout();
  const { session, selectedCategoryId, testMode } = useRegisterFields(
    register,
    'session',
    'selectedCategoryId',
    'testMode',
  );
  const { bulkMode, setupAt } = useStore(sale, (state) => state);
  const showsProducts =
    selectedCategoryId !== POS_VIRTUAL_CATEGORY_KEYPAD && selectedCategoryId !== POS_VIRTUAL_CATEGORY_PACK_DEALS;

  const isRestaurant = session.businessType.toLowerCase() === 'restaurant';
  const isDispensary = isCannabisBusiness(session.businessType);
  // A shop may do without a guest, and shows nothing in the place of one.
  const hasGuest = useStore(register, (view) => guestNameOf(view) !== null);
  const showsGuest = isDispensary || (!isRestaurant && hasGuest);
  const hasSummary = isRestaurant || showsGuest;
  const isLow = height < AMPLE_MIN_HEIGHT;
  // A dispensary has a third button there.
  const isLowTablet = isRestaurant && width >= LOW_TABLET_MIN_WIDTH && isLow;
  const hasRoomForCheck = hasSummary && (width >= CHECK_IN_HEADER_MIN_WIDTH || isShort || isLowTablet);
  const hasRoomForTitles = !isShort || !hasSummary || testMode;
  const isStatusDense = isLow && width < CHECK_IN_HEADER_MIN_WIDTH;
  const deviceStatus = isRestaurant && sale.deviceStatus?.(isStatusDense);
  // A low phone has no other row to spare.
  const isStatusInHeader = isStatusDense && !isSplit;

  // During a sale it is the guest or the table that is wanted, and on a phone those stand far down.
  const openSetup = () => sale.openSetup(register.getState().cartItemCount > 0 ? 'ticket' : 'top');

  function beginBulk() {
    sale.setBulkMode(true);
    sale.showPane('main');
  }

  return (
    <View style={styles.header}>
      <Row gap={isSplit ? 'sm' : 'xs'}>
        {hasRoomForTitles && (
          <View style={[hasRoomForCheck ? styles.shortTitles : styles.titles, testMode && styles.testMode]}>
            <Text variant="heading" role="heading" aria-level={1} numberOfLines={1}>
              {workspace.workspaceLabel ?? 'Register'}
            </Text>
            {testMode ? (
              <Badge tone="warning" icon="warning" label="TEST MODE" />
            ) : (
              <FinePrint numberOfLines={1}>{session.storeName || session.restaurantName}</FinePrint>
            )}
          </View>
        )}
        {hasRoomForCheck && (
          <View style={styles.titles}>{showsGuest ? <GuestSummary sale={sale} /> : <CheckSummary sale={sale} />}</View>
        )}
        {isStatusInHeader && <View style={styles.shrinks}>{deviceStatus}</View>}
        {/* First, so that the other two stand still when it comes and goes. */}
        {isDispensary && showsProducts && (
          <HeaderButton icon="layers" label="Bulk Options" selected={bulkMode} onPress={beginBulk} />
        )}
        <HeaderButton icon="sliders" label="Setup" aria-label="Order setup" onPress={openSetup} />
        <HeaderButton icon="sync" label="Refresh" aria-label="Refresh POS" onPress={register.actions.onRefresh} />
      </Row>
      <Row wrap gap="none" align="flex-start" style={hasRoomForCheck && styles.belowCheck}>
        <View style={styles.lines}>
          <StatusLines sale={sale} silent={setupAt !== null} dense={isShort} />
        </View>
        {hasRoomForCheck && deviceStatus && !isStatusInHeader && (
          <View style={[styles.besideLines, !isStatusDense && styles.wideStatus]}>{deviceStatus}</View>
        )}
        {isSplit && sale.breakStatus}
      </Row>
      {showsGuest && !hasRoomForCheck && (
        <View style={styles.strip}>
          <GuestSummary sale={sale} />
        </View>
      )}
      {isRestaurant && !hasRoomForCheck && (
        <View style={[styles.strip, isSplit && styles.sideBySide]}>
          <View style={isSplit && styles.check}>
            <CheckSummary sale={sale} />
          </View>
          {!isStatusInHeader && <View style={isSplit && !isStatusDense && styles.deviceStatus}>{deviceStatus}</View>}
        </View>
      )}
    </View>
  );
}

function CheckSummary({ sale }: OfSale) {
  const { tables, orderTypes, ...view } = useRegisterFields(
    sale.register,
    'serviceMode',
    'tables',
    'selectedTableId',
    'orderTypes',
    'selectedOrderTypeId',
    'latestOrderId',
    'cartItemCount',
  );
  return (
    <RestaurantCheckSummary
      serviceMode={view.serviceMode}
      tableLabel={tables.find(({ id }) => id === view.selectedTableId)?.label}
      orderTypeLabel={orderTypes.find(({ id }) => id === view.selectedOrderTypeId)?.label}
      orderId={view.latestOrderId}
      itemCount={view.cartItemCount}
      onEdit={() => sale.openSetup('ticket')}
    />
  );
}

const styles = StyleSheet.create({
  header: { paddingHorizontal: space.lg, paddingTop: space.sm },
  titles: { flex: 1 },
  lines: { flex: 1, minWidth: 160, alignSelf: 'stretch', justifyContent: 'center' },
  // The words "TEST MODE" must not be cut off.
  testMode: { minWidth: 112 },
  shrinks: { flexShrink: 1 },
  shortTitles: { maxWidth: 180, marginRight: space.sm },
  strip: { gap: space.sm, paddingBottom: space.sm },
  // One below the other on an upright tablet.
  sideBySide: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start' },
  check: { flexGrow: 1, flexShrink: 1, flexBasis: 240 },
  deviceStatus: { flexGrow: 1, flexShrink: 1, flexBasis: 290 },
  belowCheck: { paddingVertical: space.xs },
  besideLines: { marginLeft: space.sm },
  wideStatus: { width: 320 },
});
