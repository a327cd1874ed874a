/*
 * Runs the whole chain of updates against a fake host page that answers at once, so the results
 * can be compared right after the call. A second test checks where the unit and the number of
 * decimals change.
 */
import { beforeEach, expect, it } from 'vitest';
import { hostPage } from '../core/hostPage';
import { ResConfig } from '../core/ResConfig';
import { setReporter } from '../engine/report';
import { startHeadless } from '../engine/testing/headless';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { ResourceUpdates, sizeText } from './ResourceUpdates';

beforeEach(() => {
  startHeadless();
  setReporter(() => {});
});

it('applies newer archives of the page in order, and ignores invalid replies', () => {
  const requestedUrls: string[] = [];
  const stored: number[] = [];
  QF_SdkProcess.inst.GetResourcesVersion = () => 10;
  QF_SdkProcess.inst.SetResourcesVersion = (version) => stored.push(version);
  // With version 10 installed, 10 is dropped and the rest is sorted in place, so `offered` itself
  // ends as [10.1, 10.2, 13].
  const offered = [10.2, 10, 10.1, 13];
  Object.assign(hostPage, {
    resURL: 'res/',
    resVer: offered,
    updateByZip: (url: string, progress: (state: string) => void, end: (path: string) => void) => {
      const version = /([\d.]+)\.zip/.exec(url)![1];
      requestedUrls.push(version);
      progress('updateError');
      // The path for 10.2 ends in `none`, which gives NaN: nothing is stored, yet 13 is still
      // requested.
      end(version === '10.2' ? '/store/none' : `/store/${version}.zip.tmp.zip`);
    },
  });
  let done = 0;
  new ResourceUpdates(() => done++).UpDateByZip();
  expect([requestedUrls, stored, ResConfig.CURR_VERSION, offered, done]).toEqual([
    ['10.1', '10.2', '13'],
    [10.1, 13],
    13,
    [10.1, 10.2, 13],
    1,
  ]);
  for (const name of ['resURL', 'resVer', 'updateByZip']) delete hostPage[name];
});

// Exactly 1048576 bytes is not above the limit for MB, so it stays in KB.
it.each([
  [2048, '2.0KB'],
  [1048576, '1024.0KB'],
  [5 * 1048576, '5.00MB'],
  [20 * 1048576, '20.0MB'],
  [200 * 1048576, '200MB'],
])('writes %d bytes as %s', (bytes, text) => {
  expect(sizeText(bytes)).toBe(text);
});
