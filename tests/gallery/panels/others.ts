import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const piece = (place: number, itemId: number) =>
  Object.assign(decode('ProtoSmithy.Equipment', new Uint8Array()), { itemId, equipUid: place, part: place, tab: 1 });

/** A lord with some equipment, a rank and a few pictures. */
function lord() {
  heroes();
  const suit = Object.assign(decode('ProtoSmithy.QuickEquip', new Uint8Array()), {
    suitId: 1,
    equips: Object.fromEntries([1, 2, 3, 4].map((place) => [place, piece(place, 430010 + place)])),
  });
  return { playerlv: 40, detailData: { 5: 'Attack:120,Health:1600', 15: '302' }, equipInfo: [suit] };
}

export const panels: PanelSamples = {
  HERO_DETAIL_SEE: () => ({
    ...lord(),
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
  CAMP_DETAIL_SEE: () => ({
    ...lord(),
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
