import { View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { useTheme } from '../look/theme';
import { toneColor, type Tone } from '../look/tone';
import { ICON_PATHS, type IconName } from './icon-paths';

export interface IconProps {
  readonly name: IconName;
  readonly size?: number;
  readonly tone?: Tone;
  /** In place of a tone, where a navigator hands the colour in. */
  readonly color?: string;
  readonly strokeWidth?: number;
}

/** Decoration only: the control around it carries the label. */
export function Icon({ name, size = 22, tone = 'default', color, strokeWidth = 1.8 }: IconProps) {
  const theme = useTheme();
  return (
    <View aria-hidden>
      <Svg width={size} height={size} viewBox="0 0 24 24">
        <Path
          d={ICON_PATHS[name]}
          fill="none"
          stroke={color ?? toneColor(theme, tone)}
          strokeWidth={strokeWidth}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Svg>
    </View>
  );
}
