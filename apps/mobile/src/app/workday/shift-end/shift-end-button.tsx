import { actingCashierId, useAuthStore } from '@brivel/core';
import {
  Action,
  Button,
  IconButton,
  InDeviceTheme,
  makeStyles,
  Notice,
  Sheet,
  sizes,
  space,
  Text,
  Touchable,
} from '@brivel/ui';
import { useFlow } from '../../common';
import { useRegisterAccess } from '../register-access';
import { useEmployeeManagementFeature } from '../time-clock/use-employee-management-feature';
import { actingName, createShiftEndFlow, shiftEndKey } from './shift-end-flow';

/** For the register's header. It draws nothing in a store without employee management. */
export function ShiftEndButton() {
  const [flow, { openFor, busy, error }] = useFlow(createShiftEndFlow);
  const { enabled } = useEmployeeManagementFeature(useAuthStore((account) => account.storeId));
  const userId = useRegisterAccess(actingCashierId);
  const name = useRegisterAccess(actingName);
  const key = useRegisterAccess(shiftEndKey);
  if (!enabled || !userId) return null;

  return (
    <>
      <Button variant="danger" icon="clock" label="Shift End" onPress={flow.open} />
      <InDeviceTheme>
        <Sheet
          visible={openFor === key}
          title={`End shift for ${name ?? `Employee #${userId}`}?`}
          subtitle="Your working time and any active break will end. The register will lock."
          onClose={flow.close}
          closeLabel={null}
          actions={<IconButton icon="close" label="Close dialog" tone="muted" disabled={busy} onPress={flow.close} />}
        >
          <Notice kind="error" message={error} />
          <ShiftEndAction tone="danger" label="End shift" disabled={busy} onPress={() => void flow.finish(false)} />
          <ShiftEndAction
            tone="secondary"
            label="End shift & print closeout report"
            disabled={busy}
            onPress={() => void flow.finish(true)}
          />
          <ShiftEndAction tone="cancel" label="Cancel" disabled={busy} onPress={flow.close} />
          {busy && (
            <Text role="status" aria-live="polite" tone="muted" align="center">
              Ending shift…
            </Text>
          )}
        </Sheet>
      </InDeviceTheme>
    </>
  );
}

interface ShiftEndActionProps {
  readonly label: string;
  readonly tone: 'danger' | 'secondary' | 'cancel';
  readonly disabled: boolean;
  readonly onPress: () => void;
}

function ShiftEndAction({ tone, label, ...control }: ShiftEndActionProps) {
  const styles = useStyles();
  if (tone === 'secondary') return <Action label={label} {...control} />;
  const isDanger = tone === 'danger';
  return (
    <Touchable
      {...control}
      style={[styles.action, isDanger && styles.danger]}
      hoverStyle={isDanger ? styles.hovered : undefined}
      pressStyle={styles.pressed}
    >
      <Text variant="strong" align="center" style={isDanger && styles.onDanger}>
        {label}
      </Text>
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  action: {
    minHeight: sizes.touch,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderRadius: theme.radiusLg,
  },
  // The dark theme's red is made for words, and too light to carry white ones.
  danger: { minHeight: sizes.mainAction, backgroundColor: '#c2362b' },
  onDanger: { color: '#fff', fontSize: 18 },
  hovered: { backgroundColor: '#a92e24' },
  pressed: { opacity: 0.7 },
}));
