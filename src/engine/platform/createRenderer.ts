import 'pixi.js/filters';
import 'pixi.js/graphics';
import 'pixi.js/mesh';
import 'pixi.js/sprite-nine-slice';
import 'pixi.js/sprite-tiling';
import 'pixi.js/text';
import { Ticker, WebGLRenderer } from 'pixi.js';

/** From version 15 on, phones and tablets of this system draw faultily or slowly with the newer interface. */
const needsOldWebGl = (agent: string): boolean => Number(/cpu iphone os (\d+).* like mac os/i.exec(agent)?.[1]) >= 15;

/** The renderer with just the parts that the game draws with; input is the stage's own. */
export async function createRenderer(background: string, width?: number, height?: number): Promise<WebGLRenderer> {
  // Its housekeeping goes with the frames of the stage, not in a loop of its own.
  Ticker.system.autoStart = false;
  Ticker.system.stop();
  const renderer = new WebGLRenderer();
  await renderer.init({
    background,
    width,
    height,
    antialias: false,
    resolution: 1,
    autoDensity: false,
    skipExtensionImports: true,
    powerPreference: 'high-performance',
    preferWebGLVersion: needsOldWebGl(navigator.userAgent) ? 1 : 2,
  });
  return renderer;
}
