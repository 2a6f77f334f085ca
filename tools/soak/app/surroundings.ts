import type { Chance } from '../../chance';
import type { Life } from '../protocol';
import type { Steps } from './steps';

export interface Surroundings {
  readonly life: Life;
  readonly chance: Chance;
  readonly steps: Steps;
  /** False until the register is open: where its ticket can't be read, it opens without one. */
  mayStorageFail: boolean;
}
