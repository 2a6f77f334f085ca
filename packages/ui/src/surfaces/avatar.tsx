import { StyleSheet, View } from 'react-native';
import { isDarkTheme, useTheme } from '../look/theme';
import { Text } from '../text/text';

const HUES = [18, 40, 95, 150, 185, 215, 265, 345];

/** The first letters of the first two words; "&" and the like are no words. */
export function initialsOf(name: string): string {
  const firstLetters = name.split(/\s+/).flatMap((word) => word.match(/[\p{L}\p{N}]/u) ?? []);
  return firstLetters.slice(0, 2).join('').toUpperCase();
}

/** A quiet tint that is always the same for one name. */
export function useNameTint(name: string): { readonly backgroundColor: string; readonly color: string } {
  const isDark = isDarkTheme(useTheme());
  let sum = 0;
  for (let index = 0; index < name.length; index++) sum += name.charCodeAt(index);
  const hue = HUES[sum % HUES.length];
  return isDark
    ? { backgroundColor: `hsl(${hue}, 28%, 22%)`, color: `hsl(${hue}, 65%, 76%)` }
    : { backgroundColor: `hsl(${hue}, 65%, 92%)`, color: `hsl(${hue}, 60%, 28%)` };
}

export interface AvatarProps {
  readonly name: string;
  /** Taken from the name unless given. */
  readonly initials?: string;
  readonly size?: number;
  /** Round for a person, square for a thing. */
  readonly square?: boolean;
}

/** Decoration only: the name stands beside it. */
export function Avatar({ name, initials = initialsOf(name), size = 40, square }: AvatarProps) {
  const { backgroundColor, color } = useNameTint(name);
  return (
    <View
      aria-hidden
      style={[styles.avatar, { width: size, height: size, borderRadius: size * (square ? 0.3 : 0.5), backgroundColor }]}
    >
      <Text bold allowFontScaling={false} style={{ color, fontSize: size * 0.38, lineHeight: size * 0.5 }}>
        {initials}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ avatar: { alignItems: 'center', justifyContent: 'center' } });
