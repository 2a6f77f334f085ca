/**
 * A modal's `ref`. One that lies under another loses its role but would go on calling itself modal, and a screen reader
 * would meet two that each shut out the other.
 */
export function keepModalMarkTrue(modal: unknown): (() => void) | undefined {
  if (!(modal instanceof HTMLElement)) return undefined;
  const follow = () => {
    if (modal.hasAttribute('role')) modal.setAttribute('aria-modal', 'true');
    else modal.removeAttribute('aria-modal');
  };
  const observer = new MutationObserver(follow);
  observer.observe(modal, { attributeFilter: ['role'] });
  follow();
  return () => observer.disconnect();
}
