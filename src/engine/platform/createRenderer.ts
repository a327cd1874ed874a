import 'pixi.js/filters';
import 'pixi.js/graphics';
import 'pixi.js/mesh';
import 'pixi.js/sprite-nine-slice';
import 'pixi.js/sprite-tiling';
import 'pixi.js/text';
import { Ticker, WebGLRenderer } from 'pixi.js';

/** WebGL 2 is slow or draws wrongly on iPhones and iPads from iOS 15 on, so they use WebGL 1. */
const needsOldWebGl = (agent: string): boolean => Number(/cpu iphone os (\d+).* like mac os/i.exec(agent)?.[1]) >= 15;

/** Creates the renderer with only the modules that the game uses. The stage handles the input itself. */
export async function createRenderer(background: string, width?: number, height?: number): Promise<WebGLRenderer> {
  // Stop the renderer's own frame loop, because `BrowserPlatform.render` runs the renderer's clean-up in the frames of
  // the stage.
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
