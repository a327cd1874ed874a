import { ResConfig } from '../../core/ResConfig';
import { textures } from '../../engine/Textures';
import { packageOfTexture, ResourcesManager } from './ResourcesManager';

/** Effects whose textures stay in memory when the scene changes. */
const KEPT_EFFECTS = new Set(['battlestart', 'yanchen_1', 'yanchen_2', 'yanchen_3', 'cfblue', 'cfhorse', 'baoqi']);
const KILOBYTE = 1024;
const MEGABYTE = 1024 * KILOBYTE;

/** Whether every scene keeps the texture, because the player will probably see it again soon. */
function isAlwaysKept(url: string): boolean {
  const isOfPanel = url.includes('res/fg');
  if (isOfPanel) {
    const recentPackages = ResourcesManager.KeepReference.flat();
    return recentPackages.includes(packageOfTexture(url));
  }
  const isEffect = url.includes('res/atlas/effect');
  if (isEffect) {
    // "cfblue" in "res/atlas/effect/cfblue.webp"
    const [, name = ''] = /([^/]+)\.\w+$/.exec(url) ?? [];
    return KEPT_EFFECTS.has(name);
  }
  return url === ResConfig.SHENDIAN_BG;
}

/**
 * Releases the textures that no scene keeps, except those that `isNeeded` selects. A released texture is loaded again
 * when it is drawn.
 */
export function releaseTextures(isNeeded: (url: string) => boolean): void {
  for (const { url, locked } of textures.entries())
    if (!locked && !isNeeded(url) && !isAlwaysKept(url)) textures.release(url);
}

/** Prints a list of the textures in graphics memory. */
export function printTextures(): void {
  const largestFirst = [...textures.entries()].filter((entry) => !entry.released).sort((a, b) => b.bytes - a.bytes);
  const totalBytes = largestFirst.reduce((sum, entry) => sum + entry.bytes, 0);
  console.log('内存占用统计');
  for (const entry of largestFirst) console.log(`资源名称:${entry.url}   GPU占用:${sizeText(entry.bytes)}`);
  console.log(`资源占用总大小:${Math.floor(totalBytes / MEGABYTE)}MB`);
}

function sizeText(bytes: number): string {
  if (bytes <= KILOBYTE) return `${bytes}B`;
  return bytes < MEGABYTE ? `${Math.floor(bytes / KILOBYTE)}KB` : `${Math.floor(bytes / MEGABYTE)}MB`;
}
