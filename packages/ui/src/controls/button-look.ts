/*
 * Turns a button variant into a tone for its words and icon, and into separate styles for resting,
 * hovered and pressed. Button and IconButton both draw from it, which keeps their variants alike.
 */
import { makeStyles } from '../look/theme';
import type { Tone } from '../look/tone';

/** One `primary` on a screen; `secondary` is outlined; `quiet` is only its words; `danger` is outlined, in red. */
export type ButtonVariant = 'primary' | 'secondary' | 'quiet' | 'danger';

const TONES: Record<ButtonVariant, Tone> = {
  primary: 'onPrimary',
  secondary: 'default',
  quiet: 'primary',
  danger: 'danger',
};

/**
 * A hovered or pressed entry holds only what changes, so it has to lie over the resting one:
 * secondaryHovered sets a border colour but no border width.
 */
const useStyles = makeStyles((theme) => ({
  primary: { backgroundColor: theme.primary },
  primaryHovered: { backgroundColor: theme.primaryShade },
  primaryPressed: { backgroundColor: theme.primaryShade, opacity: 0.85 },
  secondary: { backgroundColor: theme.surface, borderWidth: 1, borderColor: theme.border },
  secondaryHovered: { borderColor: theme.brandBorderStrong },
  secondaryPressed: { backgroundColor: theme.surfaceAlt, borderColor: theme.brandBorderStrong },
  quiet: {},
  quietHovered: { backgroundColor: theme.accentLight },
  quietPressed: { backgroundColor: theme.goldLight },
  danger: { backgroundColor: theme.surface, borderWidth: 1, borderColor: theme.border },
  dangerHovered: { borderColor: theme.danger },
  dangerPressed: { backgroundColor: theme.dangerLight, borderColor: theme.danger },
}));

export function useButtonLook(variant: ButtonVariant) {
  const styles = useStyles();
  // The keys are put together from the variant's name: 'danger' reads danger, dangerHovered and
  // dangerPressed. A new variant therefore needs all three entries.
  return {
    tone: TONES[variant],
    resting: styles[variant],
    hovered: styles[`${variant}Hovered`],
    pressed: styles[`${variant}Pressed`],
  };
}
