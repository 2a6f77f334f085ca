import { Button, Stack } from '@brivel/ui';
import { confirmSignOut } from '../session';
import { refreshBoot } from './sequence/boot-sequence';

export function SignOutButton() {
  return <Button variant="quiet" label="Sign Out" onPress={() => void confirmSignOut()} />;
}

/** For a step whose read failed: nothing else would ask again. */
export function RetryOrSignOut() {
  return (
    <Stack gap="sm">
      <Button large label="Try again" onPress={refreshBoot} />
      <SignOutButton />
    </Stack>
  );
}
