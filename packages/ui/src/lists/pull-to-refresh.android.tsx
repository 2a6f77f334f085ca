import { RefreshControl } from 'react-native';
import { useTheme } from '../look/theme';
import type { PullToRefreshProps } from './pull-to-refresh.types';

export function PullToRefresh(props: PullToRefreshProps) {
  const theme = useTheme();
  return <RefreshControl {...props} colors={[theme.primary]} progressBackgroundColor={theme.surface} />;
}
