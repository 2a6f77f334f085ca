import { createListeners } from '../../listeners';
import type { SecondScreen } from '../../screens/second-screen.types';
import { createTurns } from '../../turns';
import type { CustomerDisplayModule } from './modules.types';

/** The customer's view runs in this same script, so its session never crosses to the native side. */
export function createSecondScreen(native: CustomerDisplayModule) {
  const changes = createListeners<void>();
  const inTurn = createTurns();
  let session: object | null = null;
  /** Where the view belongs until it is dismissed, also while that screen is unplugged. */
  let lastDisplayId: number | null = null;

  function setSession(next: object | null): void {
    session = next;
    changes.emit();
  }

  async function bringUp(chosenId?: number): Promise<boolean> {
    const shownId = await native.shownDisplayId();
    if (shownId !== null && shownId === (chosenId ?? shownId)) return true;
    const ids = (await native.listDisplays()).map(({ id }) => id);
    // A screen that is plugged in again has a new id.
    const id = chosenId ?? ids.find((one) => one === lastDisplayId) ?? ids[0];
    if (id === undefined || !(await native.show(id))) return false;
    lastDisplayId = id;
    return true;
  }

  const secondScreen: SecondScreen = {
    listDisplays: () => native.listDisplays(),
    show: (request) =>
      inTurn(() => {
        setSession(request.session);
        return bringUp(request.displayId);
      }),
    update: (request) =>
      inTurn(async () => {
        if (lastDisplayId === null) return false;
        setSession(request.session);
        // The register shows once and then only updates: a loose cable would leave the screen dark for the day.
        return bringUp();
      }),
    dismiss: () =>
      inTurn(() => {
        lastDisplayId = null;
        setSession(null);
        return native.dismiss();
      }),
  };

  return { secondScreen, getSession: () => session, subscribe: changes.subscribe };
}
