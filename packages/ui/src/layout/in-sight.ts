import { createContext } from 'react';

/** False inside a pane that is mounted but hidden. */
export const InSight = createContext(true);
