export { useGlide } from './look/motion';
export { isDarkTheme, makeStyles, shadowOf, ThemeScope, useDeviceTheme, useTheme } from './look/theme';
export { sizes, space, typeScale, type Space, type TextVariant } from './look/tokens';
export { toneColor, toneTint, type Tone } from './look/tone';

export { Money, type MoneyProps } from './text/money';
export { Text, type TextProps } from './text/text';

export { Icon, type IconProps } from './icons/icon';
export type { IconName } from './icons/icon-paths';
export { IconTile } from './icons/icon-tile';

export { Button, type ButtonProps } from './controls/button';
export type { ButtonVariant } from './controls/button-look';
export { Chip } from './controls/chip';
export { ChoiceCard, ChoiceGroup, type Choice } from './controls/choice-card';
export { IconButton } from './controls/icon-button';
export { Keypad } from './controls/keypad';
export { LinkButton } from './controls/link-button';
export { Segmented, type SegmentedOption } from './controls/segmented';
export { Checkbox, SwitchRow } from './controls/toggles';
export { Touchable, type ControlProps, type TouchableProps } from './controls/touchable';

export { PinField, type PinFieldProps } from './fields/pin-field';
export { TextField, type TextFieldProps } from './fields/text-field';

export { Avatar, initialsOf, useNameTint } from './surfaces/avatar';
export { Card, type CardProps } from './surfaces/card';
export { ListRow, ListSection, type ListRowProps } from './surfaces/list';
export { Sheet, type SheetProps } from './surfaces/sheet';

export { Badge } from './feedback/badge';
export { Notice, type NoticeProps } from './feedback/notice';
export { Spinner } from './feedback/spinner';
export { BusyState, EmptyState } from './feedback/states';
export { StepProgress } from './feedback/step-progress';

export { brivelToastConfig } from './toasts/toast-config';
export { ToastHost } from './toasts/toast-host';
export { toastMessage } from './toasts/toast-message';
export { showToast, type ToastRequest, type ToastType } from './toasts/toast-store';

export { FormScreen, type FormScreenProps } from './layout/form-screen';
export { Grid } from './layout/grid';
export { Screen, type ScreenProps } from './layout/screen';
export { getScrollHintDirection } from './layout/scroll-direction';
export { ScrollHintContainer, useScrollDirectionHint } from './layout/scroll-hint';
export { Divider, Row, Stack } from './layout/stack';
export { useInsets, useLayout, type Layout } from './layout/use-layout';

export {
  getAndroidContentTopInset,
  getAndroidNavigationBarBottomInset,
  getAndroidStatusBarTopInset,
  getWebShellNativeTopInset,
} from './start-up/android-insets';
export { BrivelLogo } from './start-up/brivel-logo';
export { KovraErrorBoundary, type RenderErrorReport } from './start-up/error-boundary';
export {
  ANDROID_STARTUP_BACKGROUND,
  PosEntryShell,
  WebShellLoading,
  type WebShellLoadingProps,
} from './start-up/web-shell-loading';

export {
  Action,
  Card as WorkforceCard,
  Field,
  styles as workforceStyles,
  useWorkforceStyles,
} from './workforce/form-kit';

export { menuBoardNavigationRef } from './navigation-handle';
