/*
 * Installs the browser platform, awaits its start in the `game` element, runs the stage and then
 * marks the page as ready.
 */
import { BrowserPlatform } from '../engine/platform/BrowserPlatform';
import { usePlatform } from '../engine/Platform';
import { stage } from '../engine/Stage';

const platform = new BrowserPlatform();
usePlatform(platform);
await platform.start(document.getElementById('game')!);
stage.run();
document.body.dataset.ready = 'true';
