import { failure, heldReply, inTurn, settle } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { answeringDialogs } from '@brivel/offline/testing';
import { cartLine } from '@brivel/payments/testing';
import { toastMessage } from '@brivel/ui/messages';
import { expect, test, vi } from 'vitest';
import { openSale, SAVE_ORDER } from '../../testing/selling';

test("a waiter's next ticket is asked about while the last one's request hangs, and a failure says which it was", async () => {
  const toast = vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockReturnValue();
  const [first, second] = [heldReply(), heldReply()];
  const { actions, core, state } = await openSale({
    script: {
      'GET station/store/3': [{ id: 5, stationType: 'MOBILE', kitchenPrinter: { host: '10.0.0.5' } }],
      'GET configuration/getByParameter/sendToKDS': { value: 'false' },
      [SAVE_ORDER]: inTurn({ id: 44 }, { id: 45 }, { id: 46 }),
      'POST order/44/kitchen-print-request': first.reply,
      'POST order/45/kitchen-print-request': second.reply,
    },
  });
  await actions.onStationSelectContext(5);
  await actions.onRegisterPersonalDevice();
  async function save(isLineLost = false): Promise<void> {
    core.changeTicket({ cart: [cartLine()], selectedOrderTypeId: 1 });
    await answeringDialogs(actions.onSaveTicket().then(settle), async () => {
      if (isLineLost) connectivityStore.setNetworkConnected(false);
      return 'Send to kitchen';
    });
  }

  await save();
  await save();
  await first.release(failure(409, 'The printer is busy.'));
  await second.release({ message: 'Queued.' });
  const news =
    'Order #44 may not have reached the kitchen. If the cook has no ticket, send it again from its page under Orders. The printer is busy.';
  expect(state()).toMatchObject({ error: news, message: 'Queued.' });
  expect(toast.mock.calls).toEqual([[news]]);

  await save(true);
  expect(state().error).toMatch(/^Order #46 .* under Orders\. The connection was lost\. Reconnect and send/);
});
