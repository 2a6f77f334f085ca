import { openAndroidUpdate, useAndroidUpdateNotice, type AndroidUpdateNoticeState } from '@brivel/api';
import { IconTile, ListRow, ListSection, Notice, Stack, toneTint, useTheme } from '@brivel/ui';
import { useState } from 'react';

/** Leads to the newer release, while there is one. */
export function UpdateOffer() {
  const notice = useAndroidUpdateNotice();
  const theme = useTheme();
  const [progress, setProgress] = useState<'idle' | 'opening' | 'failed'>('idle');
  if (!notice) return null;

  function open(update: AndroidUpdateNoticeState): void {
    setProgress('opening');
    openAndroidUpdate(update).then(
      () => setProgress('idle'),
      () => setProgress('failed'),
    );
  }

  return (
    <Stack gap="sm">
      <ListSection>
        <ListRow
          leading={<IconTile name="download" tone={notice.required ? 'warning' : 'success'} />}
          label={notice.required ? 'Required app update' : 'App update available'}
          description="Install the approved update without uninstalling or clearing device data."
          busy={progress === 'opening'}
          onPress={() => open(notice)}
          style={notice.required && { backgroundColor: toneTint(theme, 'warning') }}
        />
      </ListSection>
      {progress === 'failed' && (
        <Notice
          kind="error"
          message="The update could not be opened on this device. Try again, or contact Brivel support."
        />
      )}
    </Stack>
  );
}
