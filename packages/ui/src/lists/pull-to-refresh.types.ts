import type { RefreshControlProps } from 'react-native';

/** A scroll view hands its refresh control a style, and itself as the child. */
export interface PullToRefreshProps extends Pick<RefreshControlProps, 'refreshing' | 'style' | 'children'> {
  readonly onRefresh: () => void;
}
