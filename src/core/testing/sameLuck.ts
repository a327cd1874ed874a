import { seeded } from '../seeded';

// Makes random numbers the same in every run, so that a failure can be repeated.
Math.random = seeded(1);
