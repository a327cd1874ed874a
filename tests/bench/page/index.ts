import * as fights from './fights';
import * as frames from './frames';
import * as land from './land';
import * as members from './members';
import * as scenes from './scenes';
import * as sprites from './sprites';
import * as visits from './visits';
import * as war from './war';

/** What measurements call in the page, where it meets the game's own objects. */
Object.assign(window, { measured: { fights, frames, land, members, scenes, sprites, visits, war } });
