import { resetCoreState } from '@brivel/core/testing';
import { beforeEach } from 'vitest';

// Whoever signed in in one file would still stand there in the next.
beforeEach(resetCoreState);
