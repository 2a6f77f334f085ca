/*
 * The controls that preference cards are built from: a button, a radio choice and a header with a
 * status badge. They keep no state of their own: what is selected, disabled or active comes in
 * through props, and a press goes out through onPress. All take their look from the one shared
 * style hook.
 */
import { Text, View } from 'react-native';
import { Touchable } from '../controls/touchable';
import { useSettingsPreferenceStyles } from './preference-styles';

export interface SettingsPreferenceButtonProps {
  /**
   * Both the visible text and the name that a screen reader speaks.
   */
  readonly label: string;
  readonly onPress: () => void;
  readonly disabled?: boolean;
}

/**
 * The label is dimmed separately from the button, because a Text doesn't take its colour from the
 * view around it.
 */
export function SettingsPreferenceButton({ label, onPress, disabled }: SettingsPreferenceButtonProps) {
  const { styles } = useSettingsPreferenceStyles();
  return (
    <Touchable
      aria-label={label}
      onPress={onPress}
      disabled={disabled}
      style={styles.button}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
      disabledStyle={styles.buttonDisabled}
    >
      <Text style={[styles.buttonText, disabled && styles.buttonTextDisabled]}>{label}</Text>
    </Touchable>
  );
}

export interface SettingsPreferenceChoiceProps extends SettingsPreferenceButtonProps {
  /**
   * Sets the outline, the dot and aria-checked together. Nothing here keeps a group to one
   * selected choice; that is up to the caller.
   */
  readonly selected: boolean;
}

/**
 * A press changes nothing by itself: the caller has to pass a new value for selected. Pressing the
 * selected choice isn't filtered out here.
 */
export function SettingsPreferenceChoice({ label, selected, disabled, onPress }: SettingsPreferenceChoiceProps) {
  const { styles } = useSettingsPreferenceStyles();
  return (
    <Touchable
      role="radio"
      aria-label={label}
      aria-checked={selected}
      onPress={onPress}
      disabled={disabled}
      style={[styles.choice, selected && styles.choiceSelected]}
      pressStyle={styles.pressed}
      // Only the label of another choice fades: what is chosen stays plain to see.
      disabledStyle={false}
    >
      <View style={[styles.radio, selected && styles.radioSelected]} />
      <Text style={[styles.choiceText, disabled && !selected && styles.choiceTextDisabled]}>{label}</Text>
    </Touchable>
  );
}

export interface SettingsPreferenceHeaderProps {
  readonly eyebrow: string;
  readonly title: string;
  readonly status: string;
  /**
   * Changes only the badge's colours, so the status text must tell the state in words.
   */
  readonly active?: boolean;
}

/**
 * The title is a heading of level 2, beneath the level 1 title of the settings shell. The badge
 * stops at 45% of the width, so that a long status leaves room for the title.
 */
export function SettingsPreferenceHeader({ eyebrow, title, status, active }: SettingsPreferenceHeaderProps) {
  const { styles } = useSettingsPreferenceStyles();
  return (
    <View style={styles.header}>
      <View style={styles.heading}>
        <Text style={styles.eyebrow}>{eyebrow}</Text>
        <Text role="heading" aria-level={2} style={styles.title}>
          {title}
        </Text>
      </View>
      <View style={[styles.badge, active && styles.badgeActive]}>
        <Text style={[styles.badgeText, active && styles.badgeTextActive]}>{status}</Text>
      </View>
    </View>
  );
}
