import 'pixi.js/filters';
import 'pixi.js/graphics';
import 'pixi.js/mesh';
import 'pixi.js/sprite-nine-slice';
import 'pixi.js/sprite-tiling';
import 'pixi.js/text';
import { Ticker, WebGLRenderer } from 'pixi.js';

/** The renderer with just the parts that the game draws with; input is the stage's own. */
export async function createRenderer(background: string): Promise<WebGLRenderer> {
  // Its housekeeping goes with the frames of the stage, not in a loop of its own.
  Ticker.system.autoStart = false;
  Ticker.system.stop();
  const renderer = new WebGLRenderer();
  await renderer.init({
    background,
    antialias: false,
    resolution: 1,
    autoDensity: false,
    skipExtensionImports: true,
    powerPreference: 'high-performance',
  });
  return renderer;
}
