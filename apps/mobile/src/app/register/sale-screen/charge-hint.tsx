import { useStore } from '@brivel/core';
import { Icon, makeStyles, sizes, space, Text, Touchable } from '@brivel/ui';
import { chargeObstacle, formIssue } from '../checkout/charge-obstacle';
import type { OfSale } from './sale-screen-flow';

/** Why Charge is disabled, beside it, and the way to where that is mended. */
export function ChargeHint({ sale }: OfSale) {
  const styles = useStyles();
  const obstacle = useStore(sale.register, chargeObstacle);
  if (!obstacle) return null;
  return (
    <Touchable
      accessibilityHint="Opens the order setup"
      onPress={() => sale.openSetup(obstacle === formIssue(sale.register.getState()) ? 'form' : 'ticket')}
      style={styles.hint}
      hoverStyle={styles.hovered}
    >
      <Icon name="warning" tone="warning" size={18} />
      <Text variant="label" style={styles.words}>
        {obstacle}
      </Text>
      <Icon name="chevron-right" tone="muted" size={18} />
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  hint: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.warning,
    backgroundColor: theme.warningLight,
  },
  hovered: { borderColor: theme.brandBorderStrong },
  words: { flex: 1 },
}));
