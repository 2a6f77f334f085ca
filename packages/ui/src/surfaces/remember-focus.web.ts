/** Gives the function that returns the keyboard's focus to where it is now, unless something has taken it by then. */
export function rememberFocus(): () => void {
  const opener = document.activeElement;
  return () => {
    if (opener instanceof HTMLElement && document.activeElement === document.body) opener.focus();
  };
}
