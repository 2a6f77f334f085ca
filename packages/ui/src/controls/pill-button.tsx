import { Badge } from '../feedback/badge';
import type { IconName } from '../icons/icon-paths';
import { Chip } from './chip';
import type { ControlProps } from './touchable';

export interface PillButtonProps extends ControlProps {
  readonly label: string;
  readonly active?: boolean;
  /** Also called for the active one. Without it the pill is a tag that only tells. */
  readonly onPress?: () => void;
  readonly icon?: IconName;
  readonly count?: number;
}

/** One value out of a few, at the register. */
export function PillButton({ active = false, onPress, ...props }: PillButtonProps) {
  if (!onPress) return <Badge label={props.label} icon={props.icon} tone={active ? 'primary' : 'muted'} />;
  return <Chip {...props} role="button" selected={active} onPress={onPress} />;
}
