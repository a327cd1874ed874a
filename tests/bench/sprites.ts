import { launchBrowser } from '../../tools/chromium';
import { openSite } from './openGame';

export async function run(): Promise<string[]> {
  const site = await openSite();
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage();
    await page.goto(`${site.url}gallery.html`);
    await page.waitForSelector('body[data-ready]', { state: 'attached' });
    const { plain, engine } = await page.evaluate<{ plain: number; engine: number }>('measured.sprites.compare()');
    return [
      `10,000 moving animations take ${(engine / plain).toFixed(2)} of the script time of as many bare PixiJS sprites (${engine.toFixed(1)} ms a frame)`,
    ];
  } finally {
    await browser.close();
    await site.close();
  }
}
