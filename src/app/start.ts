import { usePlatform } from '../engine/Platform';
import { BrowserPlatform } from '../engine/platform/BrowserPlatform';
import { stage } from '../engine/Stage';
import { Main } from './Main';

const platform = new BrowserPlatform();
usePlatform(platform);
await platform.start(document.getElementById('game')!);
stage.run();
new Main();
document.body.dataset.ready = 'true';
