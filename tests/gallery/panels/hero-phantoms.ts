/*
 * Gives the player phantom cards and binds three of them to heroes 1001 and 1006. The cards go to
 * CharData and the worn ones are also listed on the hero in HeroData, so both sides have to agree.
 */
import { TemplateReader } from '../../../src/core/TemplateReader';
import { HeroData } from '../../../src/hero/heroes/HeroData';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const BINDINGS: Record<number, [wearer: number, place: number]> = { 303: [1001, 1], 306: [1001, 2], 301: [1006, 1] };

/**
 * Phantom cards of every skin. Such a card changes how its hero looks. The first hero wears two cards, and the second
 * hero one.
 */
export function phantoms(): void {
  heroes();
  const skins = TemplateReader.getTemplateArray(TemplateReader.HERO_SkIN).map((skin) => skin.id);
  // A card's uid equals its skin id, except for the appended 302. That one takes its index,
  // skins.length, so it does not share a uid with the table's own 302.
  CharData.takePhantoms(
    [...skins, 302].map((id, index) => {
      const [wearer, place] = BINDINGS[id] ?? [0, 0];
      return Object.assign(decode('ProtoPlayer.PhantomBodyInfo', new Uint8Array()), {
        phantomBodyUid: BigInt(index < skins.length ? id : index),
        heroSkinId: BigInt(id),
        bindUid: BigInt(wearer),
        bindTrenchNum: String(place),
      });
    }),
  );
  HeroData.getHeroById(1001)!.phantomInfo = ['1,true,303,303', '2,true,306,306', '3,true,0,0', '4,false,0,0'];
}

export const panels: PanelSamples = {
  HERO_PHANTOM_POPUP: () => {
    phantoms();
    // Finds the card by uid, which works because uid and skin id are both 306 here.
    return { uid: 1001, type: 'hero', posId: 2, cardInfo: CharData.getPhantomCardsByuid(306) };
  },
  HERO_PHANTOM_MAKE: () => {
    phantoms();
    return { type: 0 };
  },
  COMMON_HERO_SHOW: () => {
    heroes();
    return { heroID: 1006, heroStar: 3 };
  },
  HERO_PHANTOM_MAKE_PRIVIEW: () => ({ quality: 1, type: 0 }),
};
