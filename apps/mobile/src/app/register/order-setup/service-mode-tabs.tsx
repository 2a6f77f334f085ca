/*
 * Lets the cashier switch between dine-in, pickup and delivery. The pressed mode is only reported;
 * the highlight moves when `value` changes.
 */
import type { ServiceMode } from '@brivel/records';
import { Panel, PillButton, Row } from '@brivel/ui';

/**
 * The order here is the order on screen. `as const` keeps each mode a literal type, so that it
 * fits `ServiceMode` when handed to `onChange`.
 */
const MODES = [
  { mode: 'dine_in', label: 'Dine In' },
  { mode: 'pickup', label: 'Pickup' },
  { mode: 'delivery', label: 'Delivery' },
] as const;

export interface ServiceModeTabsProps {
  readonly value: ServiceMode;
  readonly onChange: (mode: ServiceMode) => unknown;
}

export function ServiceModeTabs({ value, onChange }: ServiceModeTabsProps) {
  return (
    <Panel title="Service Mode" subtitle="Restaurant-first flow">
      <Row wrap>
        {MODES.map(({ mode, label }) => (
          <PillButton key={mode} label={label} active={mode === value} onPress={() => onChange(mode)} />
        ))}
      </Row>
    </Panel>
  );
}
