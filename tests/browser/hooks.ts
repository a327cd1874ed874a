import * as inPage from './inPage';

// The page of tests carries these: Game.inPage calls them.
Object.assign(window, { inPage });
