import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const piece = (place: number, itemId: number) =>
  Object.assign(decode('ProtoSmithy.Equipment', new Uint8Array()), { itemId, equipUid: place, part: place, tab: 1 });

/** Another player with some equipment, a rank and a few pictures. */
function otherPlayer() {
  heroes();
  const suit = Object.assign(decode('ProtoSmithy.QuickEquip', new Uint8Array()), {
    suitId: 1,
    equips: Object.fromEntries([1, 2, 3, 4].map((place) => [place, piece(place, 430010 + place)])),
  });
  const stones = [101, 102, 103, 201, 202].map((weaponId, i) => ({ weaponId, stoneUid: 131101 + 100 * (i % 3) + i }));
  return {
    playerlv: 40,
    detailData: {
      2: 'atk_100_0,maxhp_0_850',
      4: 'atk_200_0,def_100_0',
      5: 'atk:120,hp:1600',
      6: '2,5',
      14: '3__12:110000,4:000000',
      15: '302',
      16: '3:atk_0_120,3:def_0_60',
    },
    equipInfo: [suit],
    mountInfo: {
      mountIndex: 5,
      mountSkLvList: [2, 1, 0],
      allMountStar: { 11: 3 },
      allActMountId: [11, 12],
      selMountId: 11,
    },
    templeInfo: { lv: 5, weaponInfos: stones, skillIds: {}, weaponStar: { 100: 2 } },
    skillInfo: { skillLv: { 1: 4, 2: 3 } },
    ministerPower: { minister: { 1: 103, 2: 201 }, prop: ['atk_0_40', 'def_100_0'] },
    tacticalInfo: [
      {
        tid: 1000,
        lv: 2,
        exp: 0,
        star: 1,
        siteInfos: { 1001: { uid: 7n, id: 1016, lv: 30, rank: 3, star: 4 }, 1002: { uid: 0n } },
      },
    ],
  };
}

export const panels: PanelSamples = {
  HERO_DETAIL_SEE: () => ({
    ...otherPlayer(),
    heroData: Object.assign(decode('ProtoHero.HeroInfo', new Uint8Array()), {
      heroUid: 1n,
      defId: 1016,
      lv: 40,
      star: 5,
      rank: 3,
      sk1Lv: 20,
      sk2Lv: 20,
      power: 48_200n,
      phantomBodyInfo: '1,true,7,305;2,true,0,0;3,false,0,0',
    }),
  }),
  CAMP_SHARE: () => ({ id: 105, isPreview: true }),
  VIEW_GODBEAST_EX_SKILLPOP: () => ({ horseId: 11, star: 3 }),
  CAMP_DETAIL_SEE: () => ({
    ...otherPlayer(),
    PropKey: ['atk', 'def', 'maxhp'],
    resp: Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), {
      soldierId: 101,
      lv: 30,
      star: 4,
      patk: 120,
      pdef: 90,
      php: 2500,
      phit: 150,
      pcrit: 60,
      skills: [12101, 12201, 12302],
      power: 21_400n,
      propvalue: [820n, 610n, 9400n],
    }),
  }),
};
