// What the two root views need on Android.
import { useSyncExternalStore, type ComponentType } from 'react';
import { TerminalMount } from './cards/terminal-mount';
import { customerScreen } from './hardware/customer-screen';

/** Beside the app, not around it: the provider's changes then draw no screen again. */
export const withCardReader = (App: ComponentType) =>
  function AndroidRoot() {
    return (
      <>
        <TerminalMount />
        <App />
      </>
    );
  };

export const withShownSession = (View: ComponentType<{ readonly session: object | null }>) =>
  function SecondScreenRoot() {
    return <View session={useSyncExternalStore(customerScreen.subscribe, customerScreen.getSession)} />;
  };
