import { seeded } from '../seeded';

// What one run of the tests finds, the next one finds too.
Math.random = seeded(1);
