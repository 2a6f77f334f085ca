import { getDisplayError } from '../display-error';
import type { RestaurantPosActionContext } from './action-context.types';

/** Covers the register while the work runs, and never leaves it covered. A failure becomes the ticket's error. */
export async function whileLoading(
  context: RestaurantPosActionContext,
  work: () => Promise<void>,
  show: () => () => void = context.showLoading,
): Promise<void> {
  const endLoading = show();
  try {
    await work();
  } catch (error) {
    context.setTicketError(getDisplayError(error));
  } finally {
    endLoading();
  }
}

/** For work that saves nothing, which the cover must not claim. */
export const whileReading = (context: RestaurantPosActionContext, work: () => Promise<void>): Promise<void> =>
  whileLoading(context, work, () => context.showReading('store'));
