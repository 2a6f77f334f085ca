/*
 * Turns a pick of cashier, station or drawer into a stored choice and then into what the session
 * shows. Each handler looks the id up in the lists the session already holds, hands the record
 * found to the repository, and sets the selected id after that. Picking a station goes on to
 * settle the drawer too, as a station may name one of its own. A repository call that throws ends
 * up in the session's error field instead of reaching the caller.
 */
import { sessionRepository, type DrawerRecord, type StationRecord } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import type { CashierSessionActions } from './session.types';
import { isHandheld, isLocked, selectedStation, SESSION_FAILED, type SessionStore } from './session-state';

type ContextChoices = Pick<
  CashierSessionActions,
  'onCashierContextSelect' | 'onStationSelectContext' | 'onDrawerSelectContext'
>;

/** Who sells, at which station and from which drawer. Each choice is stored before it shows. */
export function createContextChoices(session: SessionStore): ContextChoices {
  const tell = (message: string) => session.setState({ message, error: null });

  // A throw skips the steps after it but undoes none before it. When a station is stored and its
  // drawer then fails, the new station stays selected, with the former drawer id beside the error.
  async function saving(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      session.setState({ status: 'error', error: errorMessage(error, SESSION_FAILED) });
    }
  }

  async function chooseDrawer(drawer: DrawerRecord | null): Promise<void> {
    await sessionRepository.setActiveDrawer(drawer);
    session.setState({ selectedDrawerId: drawer?.id ?? null });
  }

  async function chooseDrawerOf(station: StationRecord): Promise<void> {
    if (isHandheld(station)) {
      await chooseDrawer(null);
      return tell('Mobile station selection saved. Cash drawers are not used on handhelds.');
    }
    const assigned = session.getState().drawers.find(({ id }) => id === station.drawerId);
    // Without an assigned drawer in the list, the drawer in use until now stays active.
    if (!assigned) return tell('Station selection saved for this cashier session.');
    if (isLocked(assigned)) {
      // Moving from a station with drawer 4 to one whose drawer 7 is locked leaves no drawer at
      // all, so cash can't go on counting for drawer 4.
      await chooseDrawer(null);
      const name = assigned.name || `Drawer ${assigned.id}`;
      const error = `Assigned drawer "${name}" is locked. Unlock it or choose another drawer.`;
      return session.setState({ message: null, error });
    }
    await chooseDrawer(assigned);
    tell('Station selection saved and its assigned drawer is now active.');
  }

  return {
    onCashierContextSelect: (id) =>
      saving(async () => {
        const cashier = session.getState().cashiers.find((listed) => listed.id === id);
        if (!cashier) return;
        await sessionRepository.setActingCashier(cashier);
        session.setState({ selectedCashierId: id });
        tell('Acting cashier updated using the legacy v1 selection model.');
      }),

    onStationSelectContext: (id) =>
      saving(async () => {
        const station = session.getState().stations.find((listed) => listed.id === id);
        if (!station) return;
        await sessionRepository.setSelectedStation(station);
        session.setState({ selectedStationId: id });
        await chooseDrawerOf(station);
      }),

    onDrawerSelectContext: (id) =>
      saving(async () => {
        if (isHandheld(selectedStation(session.getState()))) {
          const error = 'Mobile handheld stations do not use cash drawers.';
          return session.setState({ selectedDrawerId: null, error });
        }
        const drawer = session.getState().drawers.find((listed) => listed.id === id);
        if (!drawer) return;
        await chooseDrawer(drawer);
        tell('Active drawer updated and will flow through session headers.');
      }),
  };
}
