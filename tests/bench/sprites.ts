import { launchBrowser } from '../../tools/chromium';
import { servePage } from '../../tools/page';

export async function run(): Promise<string[]> {
  const site = await servePage();
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage();
    await page.goto(`${site.url}gallery.html`);
    await page.waitForSelector('body[data-ready]', { state: 'attached' });
    const { plain, engine } = await page.evaluate(
      (file) => import(file).then((module) => module.compare()) as Promise<{ plain: number; engine: number }>,
      `/@fs${process.cwd()}/tests/bench/page/sprites.ts`,
    );
    return [
      `10,000 moving animations take ${(engine / plain).toFixed(2)} of the script time of as many bare PixiJS sprites (${engine.toFixed(1)} ms a frame)`,
    ];
  } finally {
    await browser.close();
    await site.close();
  }
}
