import * as fights from './fights';
import * as frames from './frames';
import * as land from './land';
import * as members from './members';
import * as scenes from './scenes';
import * as sprites from './sprites';
import * as visits from './visits';
import * as war from './war';

/** Functions that the measurements call in the page, where they work with the game's own objects. */
Object.assign(window, { measured: { fights, frames, land, members, scenes, sprites, visits, war } });
