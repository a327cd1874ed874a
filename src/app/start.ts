import { usePlatform } from '../engine/Platform';
import { BrowserPlatform } from '../engine/platform/BrowserPlatform';
import { stage } from '../engine/Stage';

const platform = new BrowserPlatform();
usePlatform(platform);
// The game's own code is on its way while the graphics card gets ready.
const [{ Main }] = await Promise.all([import('./Main'), platform.start(document.getElementById('game')!)]);
stage.run();
new Main();
document.body.dataset.ready = 'true';
