/*
 * Builds the style sheet that the preference cards and their controls share, and hands it out
 * together with the theme through one hook. Colours, radii and most spacing come from the theme
 * and the tokens, so a change there reaches every card. Base styles are complete in themselves,
 * while those for a state, such as badgeActive or buttonDisabled, hold only what differs and have
 * to come after their base in a style array.
 */
import { makeStyles, useTheme } from '../look/theme';
import { sizes, space, typeScale } from '../look/tokens';

/**
 * A border is drawn inside the width and height, so the selected radio needs no second view for
 * its dot: 22 across with a border of 7 on both sides leaves a circle of 8 in the middle.
 */
const useStyles = makeStyles((theme) => {
  // Spread this first, since some styles replace part of it: the card takes a larger radius, and
  // the button takes the primary colour for its border.
  const outlined = { borderWidth: 1, borderColor: theme.border, borderRadius: theme.radiusLg };
  // Changes colours only. The border keeps the width it has from the outline, so a choice or chip
  // doesn't shift its neighbours when it is selected.
  const chosen = { borderColor: theme.primary, backgroundColor: theme.surfaceAlt };
  // Without "as const" the two words would widen to string, which the style types don't accept.
  const row = { flexDirection: 'row', alignItems: 'center', gap: space.md } as const;
  return {
    card: { ...outlined, gap: space.lg, padding: 20, borderRadius: theme.radiusXl, backgroundColor: theme.surface },

    header: row,
    heading: { flex: 1, gap: 2 },
    eyebrow: { ...typeScale.eyebrow, color: theme.textMuted, textTransform: 'uppercase' },
    title: { ...typeScale.heading, color: theme.text },
    badge: {
      maxWidth: '45%',
      paddingHorizontal: space.md,
      paddingVertical: space.xs,
      borderRadius: theme.radiusPill,
      backgroundColor: theme.surfaceAlt,
    },
    badgeActive: { backgroundColor: theme.successLight },
    badgeText: { ...typeScale.label, color: theme.textMuted },
    badgeTextActive: { color: theme.text },

    description: { ...typeScale.body, color: theme.textSecondary },
    label: { ...typeScale.strong, color: theme.text },
    note: { ...typeScale.caption, flexShrink: 1, color: theme.textMuted },
    message: {
      ...typeScale.body,
      padding: space.md,
      borderRadius: theme.radiusLg,
      color: theme.textSecondary,
      backgroundColor: theme.surfaceAlt,
    },
    error: { color: theme.danger },

    toggle: { ...row, padding: 14, borderRadius: theme.radiusLg, backgroundColor: theme.surfaceAlt },
    toggleCopy: { flex: 1, gap: 2 },
    footer: {
      ...row,
      flexWrap: 'wrap',
      justifyContent: 'space-between',
      paddingTop: space.lg,
      borderTopWidth: 1,
      borderTopColor: theme.borderLight,
    },

    button: {
      ...outlined,
      minHeight: sizes.touch,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: space.lg,
      borderColor: theme.primary,
      backgroundColor: theme.primary,
    },
    buttonText: { ...typeScale.strong, color: theme.primaryText },
    buttonDisabled: { borderColor: theme.border, backgroundColor: theme.surfaceAlt },
    buttonTextDisabled: { color: theme.textMuted },
    hovered: { opacity: 0.9 },
    pressed: { opacity: 0.75 },

    choices: { gap: space.sm },
    choice: { ...row, ...outlined, minHeight: 52, paddingHorizontal: 14, paddingVertical: space.sm },
    choiceSelected: chosen,
    choiceText: { ...typeScale.strong, flex: 1, color: theme.text },
    choiceTextDisabled: { color: theme.textMuted },
    radio: { width: 22, height: 22, borderRadius: 11, borderWidth: 1.5, borderColor: theme.medium },
    radioSelected: { borderWidth: 7, borderColor: theme.primary },

    field: { gap: space.sm },
    options: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
    chip: {
      ...outlined,
      flexBasis: '40%',
      flexGrow: 1,
      minHeight: sizes.touch,
      alignItems: 'center',
      justifyContent: 'center',
      padding: space.sm,
    },
    chipSelected: chosen,
    chipText: { ...typeScale.body, textAlign: 'center', color: theme.textSecondary },
    chipTextSelected: { fontWeight: '700', color: theme.text },
  };
});

/** The look that the printing preference cards share. */
export function useSettingsPreferenceStyles() {
  // Calls two hooks, so it must itself be called unconditionally at the top of a component.
  return { theme: useTheme(), styles: useStyles() };
}
