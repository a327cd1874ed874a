/*
 * Checks in a headless world how ResourcesManager treats cancelled, failed and preloading
 * packages. Both tests use the same singleton and its static state, so each sets the flags it
 * depends on before loading.
 */
import { expect, it } from 'vitest';
import { loader } from '../../engine/Loader';
import { setReporter } from '../../engine/report';
import { startHeadless } from '../../engine/testing/headless';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { ResourcesManager } from './ResourcesManager';
import { partOf } from '../../core/testing/partOf';

it('reports a failed file once, and no cancelled one', async () => {
  const world = startHeadless();
  setReporter(() => {});
  TemplateReader.useTables({});
  const boxes: string[] = [];
  ManageBasis.PanelManage = {
    IsPanelShow: (id: number) => id === PanelManageIdx.COMMON_MESSAGEBOX && boxes.length > 0,
    getPanelUIParam: () => ({}),
    showPanel: (_id: number, record: { content: string }) => boxes.push(record.content),
  } as never;
  // Without this entry, showLoadFailure returns before it opens a box.
  ResourcesManager.AlreadyLoadedUI.set('Common', true);
  ResourcesManager.inst.AddPackage(['Shop']);
  loader.clearUnLoaded();
  await world.settle();
  expect(boxes).toEqual([]);
  ResourcesManager.inst.AddPackage(['Shop', 'Bag']);
  ResourcesManager.inst.AddPackage(['Mail']);
  await world.settle();
  // Shop and Bag share one call, which reports just its first failed URL; Mail adds no box because
  // IsPanelShow is true by then.
  expect(boxes).toEqual([expect.stringContaining('Shop.fui')]);
  expect(ResourcesManager.inst.AddResNum).toBe(0);
});

it('keeps a package in the preload list until it is loaded', async () => {
  const world = startHeadless();
  setReporter(() => {});
  ResourcesManager.AlreadyLoadedUI.clear();
  ManageBasis.CharData = partOf({ lv: 2 });
  // GameingPreLoad returns at once while this static flag is true.
  ResourcesManager.hasPreLoad = false;
  ResourcesManager.inst.GameingPreLoad();
  // loadOneByOne shifts the list only in its completion callback.
  expect(ResourcesManager.GamingPreUI[0]).toBe('Hero3');
  await world.settle();
  expect(ResourcesManager.GamingPreUI).toEqual([]);
});
