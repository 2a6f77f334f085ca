/*
 * Offers an Android update on the lock card, as a small box or, with takesOver, as a required
 * update with advice about saved orders. The notice supplies the version and the way the app was
 * installed, which picks the wording. Only the progress of opening the update and its last error
 * are kept here.
 */
import { type AndroidUpdateNoticeState, openAndroidUpdate, useAndroidUpdateNotice } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import { Button, makeStyles, Notice, space, Stack, Text } from '@brivel/ui';
import { useState } from 'react';

export function UpdateBanner({ takesOver }: { readonly takesOver: boolean }) {
  const styles = useStyles();
  const notice = useAndroidUpdateNotice();
  const [{ opening, error }, setProgress] = useState({ opening: false, error: '' });
  // Has to stay below the hooks: React needs the same hooks in the same order on every render,
  // with or without a notice.
  if (!notice) return null;

  // Takes the update as an argument because TypeScript doesn't carry the null check above into a
  // function declaration.
  function open(update: AndroidUpdateNoticeState): void {
    setProgress({ opening: true, error: '' });
    // Both outcomes set opening back to false, or the button would stay busy after a failure and
    // allow no second try.
    openAndroidUpdate(update).then(
      () => setProgress({ opening: false, error: '' }),
      (failure: unknown) =>
        setProgress({ opening: false, error: errorMessage(failure, 'Could not open the update. Please try again.') }),
    );
  }

  const isFromPlay = notice.installation === 'google-play';
  const advice = isFromPlay
    ? 'Open Google Play to update Brivel.'
    : 'Download the signed Android package to install the latest fixes.';
  return (
    <Stack gap={takesOver ? 'lg' : 'sm'} style={!takesOver && styles.offer}>
      <Text variant={takesOver ? 'heading' : 'label'} tone={takesOver ? 'warning' : 'primary'}>
        {takesOver ? 'UPDATE REQUIRED' : 'Android update available'}
      </Text>
      <Text>{`Version ${notice.manifest.version} is ready. ${advice}`}</Text>
      {takesOver && (
        <Text tone="muted">
          Install this required update before opening another online register session. Saved orders and pending uploads
          stay on this device. Do not uninstall Brivel.
        </Text>
      )}
      <Button
        large={takesOver}
        variant={takesOver ? 'primary' : 'secondary'}
        icon="download"
        label={isFromPlay ? 'Open Play Store' : 'Download update'}
        busy={opening}
        busyLabel="Opening update…"
        onPress={() => open(notice)}
      />
      <Notice kind="error" message={error} />
    </Stack>
  );
}

const useStyles = makeStyles((theme) => ({
  offer: { padding: space.md, borderRadius: 12, backgroundColor: theme.accentLight },
}));
