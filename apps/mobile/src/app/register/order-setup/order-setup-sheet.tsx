/*
 * Shows the register's settings and the ticket's settings in one sheet, side by side where the
 * layout is split and one below the other elsewhere. `setupAt` in the sale's state decides whether
 * the sheet is open and which part it starts at. The sheet's own scrolling is off, because the
 * columns scroll for themselves beneath the status lines. Two handlers move that scroll view: one
 * to start at the ticket, one to bring something low on the window into sight.
 */
import { useStore } from '@brivel/core';
import { Button, FORM_SCROLLING, Sheet, space, Stack, useLayout } from '@brivel/ui';
import { useRef } from 'react';
import { ScrollView, StyleSheet, View, type LayoutChangeEvent } from 'react-native';
import { RevealDownTo } from '../revealed';
import type { OfSale, SetupPlace } from '../sale-screen/sale-screen-flow';
import { StatusLines } from '../sale-screen/status-lines';
import { RegisterSetup } from './register-setup';
import { TicketSetup } from './ticket-setup';

/** All about the sale that is not a product: who sells, and for whom and where the ticket is. */
export function OrderSetupSheet({ sale }: OfSale) {
  const setupAt = useStore(sale, (state) => state.setupAt);
  const { gutter } = useLayout();
  return (
    <Sheet
      visible={setupAt !== null}
      title="Order setup"
      width="full"
      scroll={false}
      onClose={sale.closeSetup}
      closeLabel={null}
      actions={<Button label="Done" aria-label="Close order setup" onPress={sale.closeSetup} style={styles.done} />}
    >
      <View style={[styles.body, { marginBottom: -gutter }]}>
        {/* Outside the scrolling, so that the refusal of a field far down is seen. */}
        <StatusLines sale={sale} />
        <SetupColumns sale={sale} startsAt={setupAt ?? 'top'} />
      </View>
    </Sheet>
  );
}

function SetupColumns({ sale, startsAt }: OfSale & { readonly startsAt: SetupPlace }) {
  const { isSplit, height } = useLayout();
  const scroller = useRef<ScrollView>(null);
  // False only when the sheet is to start at the ticket. The ref takes its value on the first
  // render, so a later change of `startsAt` doesn't scroll a form that is already in use.
  const isPlaced = useRef(startsAt !== 'ticket');
  // Kept in a ref, since scrolling has to be remembered but needs no new render.
  const scrolled = useRef(0);

  // `windowY` is measured in the window, but `scrollTo` wants a place in the content, so the
  // hidden part is added to the present offset. Something that ends exactly at the window's lower
  // edge scrolls up by `space.lg`; something further up than that margin doesn't move.
  function revealDownTo(windowY: number) {
    const hidden = windowY + space.lg - height;
    if (hidden > 0) scroller.current?.scrollTo({ y: scrolled.current + hidden });
  }

  // The ticket's place is known only after layout. Later layouts, such as when a field above
  // grows, must not pull the form back, so this scrolls once at most and without animation.
  function placeAtTicket({ nativeEvent }: LayoutChangeEvent) {
    if (!isPlaced.current) scroller.current?.scrollTo({ y: nativeEvent.layout.y, animated: false });
    isPlaced.current = true;
  }

  return (
    <ScrollView
      {...FORM_SCROLLING}
      ref={scroller}
      onScroll={({ nativeEvent }) => (scrolled.current = nativeEvent.contentOffset.y)}
      scrollEventThrottle={16}
      style={styles.scroller}
      contentContainerStyle={[styles.columns, isSplit && styles.beside]}
    >
      <Stack gap="md" grow={isSplit}>
        <RegisterSetup sale={sale} />
      </Stack>
      <Stack gap="md" grow={isSplit} onLayout={placeAtTicket}>
        <RevealDownTo value={revealDownTo}>
          <TicketSetup sale={sale} startsAt={startsAt} />
        </RevealDownTo>
      </Stack>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  done: { minWidth: 96 },
  // The sheet's own padding would cut the scrolling off above the window's edge.
  body: { flex: 1, marginTop: -space.md },
  scroller: { flex: 1 },
  columns: { gap: space.md, paddingBottom: space.lg },
  beside: { flexDirection: 'row', alignItems: 'flex-start', gap: space.lg },
});
