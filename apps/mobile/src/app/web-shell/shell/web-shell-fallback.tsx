/*
 * Shows why the web app can't be displayed, with a button to try again. The second button, which
 * leads to the offline register, appears only if the caller passes a handler for it.
 */
import { Button, FormScreen, IconTile, Text } from '@brivel/ui';

export interface WebShellFallbackProps {
  readonly message: string;
  readonly onRetry: () => void;
  readonly onOpenOfflineRegister?: () => void;
}

export function WebShellFallback({ message, onRetry, onOpenOfflineRegister }: WebShellFallbackProps) {
  return (
    <FormScreen centered>
      <IconTile name="warning" tone="warning" />
      <Text variant="title">Brivel web app unavailable</Text>
      <Text role="alert">{message}</Text>
      <Button large label="Retry" onPress={onRetry} />
      {onOpenOfflineRegister && (
        <Button large variant="secondary" label="Use offline register" onPress={onOpenOfflineRegister} />
      )}
    </FormScreen>
  );
}
