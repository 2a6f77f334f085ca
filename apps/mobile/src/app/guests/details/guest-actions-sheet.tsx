/*
 * Draws the sheet of actions for one guest and holds no state of its own. What is open, typed or
 * busy comes from the details flow's state, and each press goes back to that flow, which also
 * closes the sheet.
 */
import { Button, Divider, Grid, Sheet, TextField } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import type { GuestDetailsFlow, GuestDetailsState } from './guest-details-flow';

interface GuestActionsSheetProps {
  readonly flow: GuestDetailsFlow;
  readonly state: GuestDetailsState;
}

export function GuestActionsSheet({ flow, state }: GuestActionsSheetProps) {
  // Busy actions are a list, so each button shows its own progress while the others stay usable.
  const { guest, actionsOpen, banReason, busyActions } = state;
  // Anything but true counts as not banned, including a guest not loaded yet. This one value picks
  // the label, the colour, the presence of the reason field and the direction of the press.
  const isBanned = guest?.onlineOrderingBanned === true;
  // Spread first on each button, so that a variant written after it wins, as with Start Order.
  const tile = { variant: 'secondary', style: styles.tile } as const;
  return (
    <Sheet
      visible={actionsOpen}
      title="Guest Actions"
      onClose={flow.closeActions}
      closeLabel={null}
      footer={<Button variant="secondary" label="Close" onPress={flow.closeActions} />}
    >
      <Grid columns={2}>
        <Button {...tile} variant="primary" icon="cart" label="Start Order" onPress={flow.startOrder} />
        <Button {...tile} icon="history" label="Order History" onPress={flow.openHistory} />
        <Button
          {...tile}
          icon="user-check"
          label="Check In Guest"
          busy={busyActions.includes('checkin')}
          onPress={() => void flow.checkIn()}
        />
        <Button {...tile} icon="edit" label="Edit Guest" onPress={flow.edit} />
      </Grid>
      <Divider />
      {!isBanned && (
        <TextField
          label="Optional ban reason"
          hideLabel
          placeholder="Optional ban reason"
          returnKeyType="done"
          value={banReason}
          onChangeText={flow.typeBanReason}
          onSubmit={() => void flow.setBan(true)}
        />
      )}
      <Grid columns={2}>
        <Button
          {...tile}
          variant={isBanned ? 'secondary' : 'danger'}
          label={isBanned ? 'Unban Online Ordering' : 'Ban From Everything'}
          busy={busyActions.includes('ban')}
          onPress={() => void flow.setBan(!isBanned)}
        />
        <Button
          {...tile}
          variant="danger"
          label="Remove Guest"
          busy={busyActions.includes('delete')}
          onPress={() => void flow.remove()}
        />
      </Grid>
    </Sheet>
  );
}

const styles = StyleSheet.create({ tile: { minHeight: 64 } });
