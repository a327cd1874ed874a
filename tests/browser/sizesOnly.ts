import { BrowserPlatform } from '../../src/engine/platform/BrowserPlatform';
import type { pictureSizes } from './pictureSizes';

// Loading pictures is most of a page's work, and a page that draws nothing needs only their sizes. Tests that need the
// pictures set `window.seen`.
if ('undrawn' in window && !('seen' in window)) {
  const sizes = fetch('sizes.json').then((answer) => answer.json() as Promise<ReturnType<typeof pictureSizes>>);
  const { loadPicture } = BrowserPlatform.prototype;
  BrowserPlatform.prototype.loadPicture = async function (url, signal, fresh) {
    const size = (await sizes)[url.split('?')[0]];
    return size ? { width: size[0], height: size[1], resource: null } : loadPicture.call(this, url, signal, fresh);
  };
}
