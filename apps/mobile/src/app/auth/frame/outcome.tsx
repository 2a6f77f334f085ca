import { Notice } from '@brivel/ui';

export function Outcome({ error, message }: { readonly error: string | null; readonly message?: string | null }) {
  return (
    <>
      <Notice kind="error" message={error} />
      <Notice kind="success" message={message} />
    </>
  );
}
