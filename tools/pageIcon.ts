import type { Plugin } from 'vite';
import { paint } from './content/atlas';
import { emblem } from './content/emblems';
import { COLORS } from './content/palette';

/**
 * Draws the icon of the browser tab and writes it into the page itself, so that no folder or app needs a file for it.
 */
export function pageIcon(): Plugin {
  return {
    name: 'page-icon',
    transformIndexHtml: async () => {
      const body =
        `<rect width="512" height="512" rx="96" fill="${COLORS.panel}"/>` +
        `<g transform="translate(36 36) scale(0.86)">${emblem('white-tower', 'bright')}</g>`;
      const picture = await paint({ name: 'icon', width: 64, height: 64, viewBox: '0 0 512 512', body }, 1);
      const href = `data:image/png;base64,${picture.toBuffer('image/png').toString('base64')}`;
      return [{ tag: 'link', attrs: { rel: 'icon', href }, injectTo: 'head' }];
    },
  };
}
