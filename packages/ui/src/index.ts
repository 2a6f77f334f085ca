export { useGlide } from './look/motion';
export { isDarkTheme, makeStyles, shadowOf, ThemeScope, useDeviceTheme, useTheme } from './look/theme';
export { sizes, space, textGrowth, typeScale, type Space, type TextVariant } from './look/tokens';
export { toneColor, toneTint, type Tone } from './look/tone';

export { AmountRow, type AmountRowProps } from './text/amount-row';
export { Money, plainMoney, type MoneyProps } from './text/money';
export { Text, type TextProps } from './text/text';

export { Icon, type IconProps } from './icons/icon';
export type { IconName } from './icons/icon-paths';
export { IconTile } from './icons/icon-tile';

export { Button, type ButtonProps } from './controls/button';
export type { ButtonVariant } from './controls/button-look';
export { Chip } from './controls/chip';
export { ChipRow, type ChipRowProps } from './controls/chip-row';
export { ChoiceCard, ChoiceGroup, type Choice } from './controls/choice-card';
export { IconButton } from './controls/icon-button';
export { Keypad } from './controls/keypad';
export { LinkButton } from './controls/link-button';
export { OptionButton, type OptionButtonProps } from './controls/option-button';
export { PillButton, type PillButtonProps } from './controls/pill-button';
export { Segmented, type SegmentedOption } from './controls/segmented';
export { TappedPage } from './controls/stray-tap';
export { Tick } from './controls/tick';
export { Checkbox, SwitchRow } from './controls/toggles';
export { Touchable, type ControlProps, type TouchableProps } from './controls/touchable';

export { PinField, type PinFieldProps } from './fields/pin-field';
export { QuantityStepper, type QuantityStepperProps } from './fields/quantity-stepper';
export { SearchField, type SearchFieldProps } from './fields/search-field';
export { Select, type SelectOption, type SelectProps } from './fields/select';
export { SelectingInput, selectWhole } from './fields/selecting-input';
export { TextField, type TextFieldProps } from './fields/text-field';

export { Avatar, initialsOf, useNameTint } from './surfaces/avatar';
export { Card, type CardProps } from './surfaces/card';
export { ListRow, ListSection, type ListRowProps } from './surfaces/list';
export { Panel, type PanelProps } from './surfaces/panel';
export { Picture, type PictureProps } from './surfaces/picture';

export { VirtualGrid, type VirtualGridProps } from './lists/virtual-grid';
export { VirtualList, type VirtualListProps } from './lists/virtual-list';

export { BusyOverlay, type BusyOverlayProps } from './overlays/busy-overlay';
export { Coverable } from './overlays/coverable';
export { takeLostFocus } from './overlays/focus';
export { Overlay, type OverlayProps } from './overlays/overlay';
export { Sheet, type SheetProps } from './overlays/sheet';

export { Badge } from './feedback/badge';
export { Meter } from './feedback/meter';
export { Notice, type NoticeProps } from './feedback/notice';
export { Spinner } from './feedback/spinner';
export { BusyState, EmptyState } from './feedback/states';
export { StepProgress } from './feedback/step-progress';

export { ClearOfToasts } from './toasts/clear-of-toasts';
export { FloatingCard } from './toasts/floating-card';
export { brivelToastConfig } from './toasts/toast-config';
export { ToastHost } from './toasts/toast-host';
export { toastMessage } from './toasts/toast-message';
export { showToast, type ToastRequest, type ToastType } from './toasts/toast-store';

export { AboveKeyboard } from './layout/above-keyboard';
export { BelowBanner } from './layout/below-banner';
export { Footer } from './layout/footer';
export { FormScreen, type FormScreenProps } from './layout/form-screen';
export { FORM_SCROLLING } from './layout/form-scrolling';
export { Grid } from './layout/grid';
export { Screen, type ScreenProps } from './layout/screen';
export { getScrollHintDirection } from './layout/scroll-direction';
export { ScrollHintContainer, useScrollDirectionHint } from './layout/scroll-hint';
export { SplitPane, type PaneName, type SplitPaneProps } from './layout/split-pane';
export { Divider, Row, Stack } from './layout/stack';
export { useTypingIn } from './layout/use-keyboard-height';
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

export {
  CANNABIS_LOADING_ICON_BASE,
  CANNABIS_LOADING_ICON_URLS,
  isCannabisLoadingBusinessType,
  pickRandomCannabisLoadingIcon,
  useCannabisLoadingPicture,
} from './art/cannabis-loading';
export { NoDataLottie, type NoDataLottieProps } from './art/no-data-lottie';
export { NO_DATA_LOTTIES, pickRandomNoDataLottie } from './art/no-data-lotties';

export type { QrMatrix } from './qr/penalty';
export { generateQrCodeMatrix } from './qr/qr-matrix';
export { QrMatrixView } from './qr/qr-matrix-view';

export { InDeviceTheme } from './settings/in-device-theme';
export { useSettingsPreferenceStyles } from './settings/preference-styles';
export {
  SettingsPreferenceButton,
  SettingsPreferenceChoice,
  SettingsPreferenceHeader,
} from './settings/preference-widgets';
export { SettingsParityShell, type SettingsParityShellProps } from './settings/settings-shell';
export {
  EmptyState as SettingsEmptyState,
  Metric,
  PlainInput,
  SectionCard,
  SmallButton,
  ToggleRow,
} from './settings/settings-widgets';
