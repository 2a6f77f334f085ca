import { IconButton, Sheet, Text, type SheetProps } from '@brivel/ui';

interface BundlePageProps extends Pick<SheetProps, 'title' | 'subtitle' | 'footer' | 'scroll' | 'children'> {
  readonly submitting: boolean;
  readonly onCancel: () => void;
}

/** The frame of both bundle sheets. The back button works also while the close button doesn't. */
export function BundlePage({ submitting, onCancel, ...sheet }: BundlePageProps) {
  return (
    <Sheet
      {...sheet}
      visible
      width="full"
      eyebrow={
        <Text variant="eyebrow" tone="primary">
          BUILD YOUR BUNDLE
        </Text>
      }
      closeLabel={null}
      onClose={onCancel}
      actions={
        <IconButton icon="close" label="Close bundle details" tone="muted" disabled={submitting} onPress={onCancel} />
      }
    />
  );
}
