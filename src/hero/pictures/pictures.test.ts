/*
 * Runs PictureBookLogic against one stored hero and mocked troop data to check its levels, star
 * total and red dot. Each test starts with the picture state cleared and the mocks set again. The
 * set of open functions is not part of that reset, so ids added to it stay open for later tests.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { TemplateReader } from '../../core/TemplateReader';
import { ArmyClassData } from '../troops/ArmyClassData';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { PictureBookLogic } from './PictureBookLogic';

const HERO = 1;
const open = new Set<number>();

beforeEach(() => {
  TemplateReader.useTables({ Hero: { key: ['id'], data: [[1], [2]] } });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => open.has(Number(id)));
  HeroData.getHero()[1] = Object.assign(new HeroDataClass(), { id: 1, uid: 11, star: 2 });
  vi.spyOn(CampData.inst, 'getArmyData').mockReturnValue([
    Object.assign(new ArmyClassData(), { id: 101, uid: 201, star: 1 }),
  ]);
  vi.spyOn(CampData.inst, 'ArmyUidToId').mockReturnValue(101);
  PictureBookLogic.clearData();
});

it('counts the stars of pictures when they are created and upgraded', () => {
  // 3 stars give the troop picture level 2. The new hero picture then adds its 1 star, so the
  // total is 4.
  PictureBookLogic.init({ heroMap: {}, armyMap: { 201: 3 } });
  PictureBookLogic.recvUpgrade({ type: HERO, uid: 11n, star: 1 });
  expect([PictureBookLogic.HeroActive, PictureBookLogic.ArmyActive, PictureBookLogic.starTotalNum]).toEqual([
    { 1: 0 },
    { 101: 2 },
    4,
  ]);
  // An existing picture adds 1, whatever `star` is: 4 + 1 = 5.
  PictureBookLogic.recvUpgrade({ type: HERO, uid: 11n, star: 2 });
  expect([PictureBookLogic.HeroActive, PictureBookLogic.starTotalNum]).toEqual([{ 1: 1 }, 5]);
});

it('ignores pictures of units that the player does not own, and those of the previous player', () => {
  // Uid 99 belongs to no stored hero, so its 4 stars stay out of the total.
  PictureBookLogic.init({ heroMap: { 11: 2, 99: 4 }, armyMap: {} });
  expect([PictureBookLogic.HeroActive, PictureBookLogic.starTotalNum]).toEqual([{ 1: 1 }, 2]);
  PictureBookLogic.clearData();
  expect(PictureBookLogic.starTotalNum).toBe(0);
});

it('has a red dot if a picture can be created or upgraded, once the book is unlocked', () => {
  const tells = (heroLevel?: number, troopLevel?: number) => {
    PictureBookLogic.HeroActive = heroLevel === undefined ? {} : { 1: heroLevel };
    PictureBookLogic.ArmyActive = troopLevel === undefined ? {} : { 101: troopLevel };
    return PictureBookLogic.getOutBool();
  };
  expect(tells()).toBe(false);
  open.add(21300);
  // The hero has 2 stars: level 1 is below that, level 2 is not.
  expect([tells(), tells(1), tells(2)]).toEqual([true, true, false]);
  open.add(70800);
  // Now the troop counts too: without a picture it gives true, at level 1 with 1 star it does not.
  expect([tells(2), tells(2, 1)]).toEqual([true, false]);
  HeroData.getHero()[1].star = 12;
  // With 12 stars, the highest level 10 is what stops the upgrade.
  expect([tells(9, 1), tells(10, 1)]).toEqual([true, false]);
});
