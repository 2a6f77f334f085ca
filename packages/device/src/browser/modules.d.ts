// As much of the library as the second window needs beyond React Native's own declarations.
declare module 'react-native-web' {
  import type { ReactElement } from 'react';

  export const AppRegistry: {
    getAppKeys(): string[];
    getApplication(name: string, parameters: { initialProps: object }): { element: ReactElement };
    runApplication(
      name: string,
      parameters: { initialProps: object; rootTag: HTMLElement },
    ): { render(element: ReactElement): void; unmount(): void };
  };
}

declare module '*?url' {
  const address: string;
  export default address;
}
