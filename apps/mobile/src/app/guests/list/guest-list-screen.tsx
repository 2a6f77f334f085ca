import { BarcodeScannerView } from '@brivel/peripherals/views';
import type { GuestRecord } from '@brivel/records';
import {
  Badge,
  BusyState,
  Button,
  EmptyState,
  IconButton,
  LinkButton,
  Notice,
  Row,
  Screen,
  SearchField,
  Segmented,
  Sheet,
  space,
  Stack,
  Text,
  useLayout,
  VirtualList,
} from '@brivel/ui';
import { useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { ABOVE_TAB_BAR, useRunningFlow } from '../../common';
import { useGuestNavigation } from '../frame/guest-navigation';
import { createGuestListFlow } from './guest-list-flow';
import { GuestRow } from './guest-row';

const TABS = [
  { value: 'ready', label: 'Guests' },
  { value: 'needs-details', label: 'Needs details' },
] as const;
const OFFER_FORMATS = ['qr', 'code-128'] as const;
const THREE_BUTTONS_MIN_WIDTH = 400;

const keyOf = (guest: GuestRecord) => String(guest.id);

function noticeFor(needsDetails: boolean, isSearching: boolean): string | null {
  if (needsDetails) return 'Records, purchases, and points are preserved. Open a guest to add missing details.';
  return isSearching ? 'Search includes unfinished profiles so existing customers can be found.' : null;
}

export function GuestListScreen() {
  const { toDetails, toForm, toScanner } = useGuestNavigation();
  const { width, isTablet, isShort } = useLayout();
  // On a phone's side, five rows above the guests would leave room for none.
  const isLow = isTablet && isShort;
  const [flow, state] = useRunningFlow(createGuestListFlow);
  const { rows, search, needsDetails, hasMore, failed, loading } = state;
  const isSearching = search.trim() !== '';
  const notice = noticeFor(needsDetails, isSearching);
  const advice = isSearching ? 'Try a different search term' : 'Tap "New Guest" to add your first guest';
  // Whoever takes a failure for "none" enters a guest a second time.
  const failure = failed && (
    <Notice
      kind="error"
      message={rows.length > 0 ? 'The other guests could not be loaded.' : 'The guests could not be loaded.'}
    >
      <LinkButton label="Try again" onPress={flow.refresh} />
    </Notice>
  );
  const renderGuest = useCallback(
    (guest: GuestRecord) => <GuestRow guest={guest} showsOrigin={needsDetails} onOpen={toDetails} />,
    [needsDetails, toDetails],
  );

  const waysIn = (
    <Row wrap grow={isLow}>
      <Button
        icon="user-plus"
        label="New Guest"
        onPress={() => toForm()}
        style={width < THREE_BUTTONS_MIN_WIDTH ? styles.wholeRow : styles.shared}
      />
      <Button variant="secondary" icon="id-card" label="Scan ID" onPress={toScanner} style={styles.shared} />
      <Button
        variant="secondary"
        icon="qr-code"
        label="Scan offer"
        aria-label="Scan guest offer QR or barcode"
        onPress={flow.openScanner}
        style={styles.shared}
      />
    </Row>
  );

  return (
    <Screen scroll="none" edges={ABOVE_TAB_BAR}>
      <Stack gap="sm">
        <Row>
          <Text variant="title">Guests</Text>
          {rows.length > 0 && <Badge tone="primary" label={String(rows.length)} />}
          {isLow ? waysIn : <Stack grow />}
          <IconButton icon="sync" label="Refresh guests" onPress={flow.refresh} />
        </Row>
        {!isLow && waysIn}
        <View style={isLow ? styles.oneLine : styles.lines}>
          <Segmented
            options={TABS}
            value={needsDetails ? 'needs-details' : 'ready'}
            onChange={(tab) => flow.showNeedsDetails(tab === 'needs-details')}
            style={isLow && styles.fill}
          />
          <SearchField
            label="Search guests"
            placeholder="Guest ID, offer code, name, phone, or email..."
            value={search}
            onChangeText={flow.type}
            style={isLow && styles.fill}
          />
        </View>
        {/* Below the field, which would else jump away at the first key. */}
        {notice && (
          <Text variant="caption" tone="muted">
            {notice}
          </Text>
        )}
      </Stack>
      {loading ? (
        <BusyState message="Loading guests..." />
      ) : (
        <VirtualList
          items={rows}
          keyOf={keyOf}
          renderItem={renderGuest}
          separator="sm"
          scrollHint
          onEndReached={hasMore ? flow.loadMore : undefined}
          onRefresh={flow.refresh}
          refreshing={state.refreshing}
          footer={rows.length > 0 && failure}
          empty={
            <EmptyState icon="help" title="No guests found" message={failed ? undefined : advice}>
              {failure}
            </EmptyState>
          }
        />
      )}
      <Sheet
        visible={state.scannerOpen}
        title="Scan guest offer"
        subtitle="QR code or barcode"
        onClose={flow.closeScanner}
        closeLabel="Close guest offer scanner"
      >
        <View style={styles.camera}>
          <BarcodeScannerView formats={OFFER_FORMATS} onScan={({ barcode }) => flow.takeOfferScan(barcode)} />
        </View>
        <Text tone="muted" align="center">
          Hold the code steady inside the camera view.
        </Text>
      </Sheet>
    </Screen>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  lines: { gap: space.sm },
  oneLine: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  wholeRow: { width: '100%' },
  shared: { flexGrow: 1, paddingHorizontal: space.sm },
  camera: { height: 320, overflow: 'hidden', borderRadius: 16 },
});
