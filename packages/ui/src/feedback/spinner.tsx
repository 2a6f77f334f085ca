import { ActivityIndicator } from 'react-native';
import { useTheme } from '../look/theme';
import { toneColor, type Tone } from '../look/tone';

/** Decoration only: the control or the words beside it tell what is going on. */
export function Spinner({ tone = 'primary', large }: { readonly tone?: Tone; readonly large?: boolean }) {
  return <ActivityIndicator aria-hidden color={toneColor(useTheme(), tone)} size={large ? 'large' : 'small'} />;
}
