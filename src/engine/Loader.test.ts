/*
 * Checks how files are fetched, shared, cancelled and renamed, using a headless platform that
 * answers requests from a function instead of a network. Calls to `load` start the work,
 * `world.settle` lets the pending promises finish, and the callbacks of `track` record what a
 * batch reported. The loader tests create their own `Loader`, but pictures end up in the shared
 * `textures`, and the atlas test also uses the shared `loader`.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Callback } from './Callback';
import { FrameAnimation } from './FrameAnimation';
import { Loader, loader } from './Loader';
import type { Picture } from './Platform';
import { setReporter } from './report';
import { startHeadless } from './testing/headless';
import { textures } from './Textures';
import { forgetFrames, loadFrames, loadedFrames } from './atlasFrames';

const world = startHeadless();
const atlas = (image: string) => JSON.stringify({ image, width: 10, height: 10, frames: [{ x: 0, y: 0, w: 5, h: 5 }] });
let requestedUrls: string[] = [];

// Also undoes the `files` function that a test has replaced. `loadPicture` is not reset here, so
// tests that replace it must put it back themselves.
beforeEach(() => {
  requestedUrls = [];
  world.platform.files = (url) => {
    requestedUrls.push(url);
    // Null stands for a file that cannot be loaded. This check comes first, so 'missing.json'
    // fails although it would also match the JSON case below.
    if (url.includes('missing')) return null;
    if (url.endsWith('.atlas')) return atlas('res/shared.png');
    return url.includes('.json') ? '{"a": 1}' : 'text';
  };
});

/**
 * Records results in a list rather than a flag, so a batch that completes twice is noticed as
 * well.
 */
function track(): { results: boolean[]; progress: number[]; complete: Callback; onProgress: Callback } {
  const results: boolean[] = [];
  const progress: number[] = [];
  return {
    results,
    progress,
    complete: Callback.of(null, (ok: boolean) => results.push(ok)),
    onProgress: Callback.of(null, (at: number) => progress.push(at), [], false),
  };
}

describe('Loader', () => {
  it('completes a batch even if a file is missing, and reports that file', async () => {
    const files = new Loader();
    // `setReporter` returns the previous reporter, which is put back once the expected failure has
    // been reported.
    const silenced = setReporter(() => {});
    const failed: string[] = [];
    files.on('error', null, (url: string) => failed.push(url));
    const batch = track();
    files.load(['a.json', 'missing.json', 'b.txt'], batch.complete, batch.onProgress);
    await world.settle();
    setReporter(silenced);
    // The batch result is false because of one file, yet progress reaches 1: failed files count as
    // finished.
    expect([batch.results, failed, batch.progress.at(-1)]).toEqual([[false], ['missing.json'], 1]);
    expect(files.get('a.json')).toEqual({ a: 1 });
    expect(files.get('missing.json')).toBeNull();
  });

  it('fetches a file once for several requests, and urgent files first', async () => {
    const files = new Loader();
    files.load(Array.from({ length: 12 }, (_, i) => ({ url: `late${i}.txt`, priority: 4 as const })));
    files.load({ url: 'soon.txt', priority: 4 });
    // Without a priority the request is more urgent than priority 4, so it moves the waiting file
    // forward. Otherwise 'soon.txt' would be fetched after 'late11.txt', which was requested
    // before it.
    files.load('soon.txt');
    await world.settle();
    // The file is loaded by now, so this request must not cause another fetch.
    files.load('soon.txt');
    await world.settle();
    expect(requestedUrls.filter((url) => url === 'soon.txt')).toHaveLength(1);
    expect(requestedUrls.indexOf('soon.txt')).toBeLessThan(requestedUrls.indexOf('late11.txt'));
  });

  it('completes cancelled batches at once without an error event, and can load them again', async () => {
    const files = new Loader();
    const failed: string[] = [];
    files.on('error', null, (url: string) => failed.push(url));
    const batch = track();
    files.load(['a.txt', 'b.txt'], batch.complete);
    files.clearUnLoaded();
    // Checked before `settle`, because cancelling has to complete the batch during the call
    // itself.
    expect(batch.results).toEqual([false]);
    // Lets fetches that had already begun deliver their answers, which must neither store the file
    // nor raise an error.
    await world.settle();
    expect([files.has('a.txt'), failed]).toEqual([false, []]);
    const again = track();
    files.load('a.txt', again.complete);
    await world.settle();
    expect(again.results).toEqual([true]);
  });

  it('starts other files in place of cancelled ones, even if their fetch never settles', async () => {
    const files = new Loader();
    const { loadPicture } = world.platform;
    // These promises never settle. If cancelled files kept their places among the running fetches,
    // 'after.txt' could wait forever.
    world.platform.loadPicture = () => new Promise(() => {});
    files.load(Array.from({ length: 9 }, (_, i) => `never${i}.png`));
    files.clearUnLoaded();
    world.platform.loadPicture = loadPicture;
    const batch = track();
    files.load('after.txt', batch.complete);
    await world.settle();
    expect(batch.results).toEqual([true]);
  });

  it('keeps a reloaded picture when the cancelled load of the same file settles later', async () => {
    const files = new Loader();
    const { loadPicture } = world.platform;
    const arrivals: ((picture: Picture) => void)[] = [];
    // Collects the resolve functions, so the test decides the order of arrival: index 0 belongs to
    // the cancelled load and index 1 to the second one.
    world.platform.loadPicture = () => new Promise((arrive) => arrivals.push(arrive));
    files.load('tile.png');
    files.cancel('tile.png');
    files.load('tile.png');
    world.platform.loadPicture = loadPicture;
    arrivals[1]!({ width: 64, height: 64, resource: null });
    await world.settle();
    // The cancelled load arrives last, with width 0. The width of 64 below proves that it has not
    // replaced the newer picture.
    arrivals[0]!({ width: 0, height: 0, resource: null });
    await world.settle();
    expect(textures.get('tile.png')).toBe(files.get('tile.png'));
    expect(textures.get('tile.png')!.width).toBe(64);
  });

  it('loads the published files that the manifest names', async () => {
    const files = new Loader();
    // Requests for the manifest are not recorded, so `requestedUrls` holds only the files
    // themselves.
    world.platform.files = (url) =>
      url === 'base/version.json' ? '{"a.txt": "a.txt?v=2"}' : (requestedUrls.push(url), 'x');
    files.published.basePath = 'base/';
    // Files are requested in the callback, when the manifest has arrived. 'b.txt' is not named in
    // it and keeps its name, and both stay registered under the names that were asked for.
    files.published.enableVersions(
      'version.json',
      Callback.of(null, () => files.load(['a.txt', 'b.txt'])),
    );
    await world.settle();
    expect(requestedUrls).toEqual(['base/a.txt?v=2', 'base/b.txt']);
    expect([...files.loadedUrls()]).toEqual(['a.txt', 'b.txt']);
    expect(files.published.knows('c.txt')).toBe(true);
    world.platform.files = (url) =>
      url.startsWith('base/version.json?') ? '{"a.txt": "c4.txt"}' : (requestedUrls.push(url), 'x');
    // The manifest is looked up without the query, which is then appended to the new name:
    // 'a.txt?random=1' becomes 'c4.txt?random=1'.
    files.published.renewVersions(Callback.of(null, () => files.load('a.txt?random=1')));
    await world.settle();
    expect(requestedUrls.at(-1)).toBe('base/c4.txt?random=1');
  });
});

describe('pictures of atlases', () => {
  it('are fetched once for all their atlases, and stay usable while a sprite shows them', async () => {
    // Both atlases name the same picture, and they are requested before either has arrived.
    loadFrames('res/one.atlas');
    loadFrames('res/two.atlas');
    await world.settle();
    expect(requestedUrls.filter((url) => url === 'res/shared.png')).toHaveLength(1);
    const shown = new FrameAnimation();
    shown.play('res/one.atlas');
    // Releasing only marks the picture while the animation shows it. Its source must survive even
    // after the frames of the atlas are forgotten.
    textures.release('res/shared.png');
    expect(textures.entry('res/shared.png')!.released).toBe(true);
    forgetFrames('res/one.atlas');
    expect([loadedFrames('res/one.atlas'), loader.has('res/one.atlas')]).toEqual([null, false]);
    expect(shown.texture.source.destroyed).toBe(false);
    shown.destroy();
  });
});
