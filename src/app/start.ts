import '../engine/platform/olderPhones';
import { usePlatform } from '../engine/Platform';
import { BrowserPlatform } from '../engine/platform/BrowserPlatform';
import { loader } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { Main } from './Main';

const platform = new BrowserPlatform();
usePlatform(platform);
new Main();
// Waits until the list of file versions has been loaded or could not be loaded.
await loader.published.versionsKnown;
await platform.start(document.getElementById('game')!);
stage.run();
document.body.dataset.ready = 'true';
