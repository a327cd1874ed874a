import { BrowserPlatform } from '../../src/engine/platform/BrowserPlatform';
import type { pictureSizes } from './pictureSizes';

// To load pictures is most of the work of a page. Where nobody looks at them their sizes do; a test that needs them sets `seen`.
if ('undrawn' in window && !('seen' in window)) {
  const sizes = fetch('sizes.json').then((answer) => answer.json() as Promise<ReturnType<typeof pictureSizes>>);
  const { loadPicture } = BrowserPlatform.prototype;
  BrowserPlatform.prototype.loadPicture = async function (url, signal, fresh) {
    const size = (await sizes)[url.split('?')[0]];
    return size ? { width: size[0], height: size[1], resource: null } : loadPicture.call(this, url, signal, fresh);
  };
}
