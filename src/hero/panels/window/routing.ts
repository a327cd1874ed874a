import { FunctionManageIdx as F } from '../../../core/FunctionManageIdx';
import { GameEventType as E } from '../../../core/GameEventType';
import { Proto } from '../../../proto/Proto';

const { API } = Proto;

/**
 * Pages that get new data if one of them is open, and the `mode` for their `setData`. Other pages load their data when
 * they are opened.
 */
export interface ChangedPages {
  pages: readonly number[];
  mode?: number | boolean;
}

/** The parts of the hero and troop window that are updated after an event. */
export interface WindowChanges {
  hero?: ChangedPages;
  troop?: ChangedPages;
  /** Whether the list and the large hero with his troops are redrawn. */
  list?: boolean;
  /** Whether changed attributes of the troop type appear as floating texts. */
  attributes?: boolean;
}

// Pages of a troop type.
const LEVEL = 0;
const STAR = 1;
const REFINEMENT = 2;
const SUPPORT = 3;
const PHANTOM = 4;

const updateHeroPage = (page: number, mode?: number | boolean): WindowChanges => ({ hero: { pages: [page], mode } });
const phantoms: WindowChanges = { hero: { pages: [F.HERO_PHANTOM] }, troop: { pages: [PHANTOM] }, attributes: true };

export const EVENTS: readonly [event: string, changes: WindowChanges][] = [
  [E.HERO_LEVEL_UPDATA, updateHeroPage(F.HERO_LV, 1)],
  [E.CAMP_SOLDIER_LEVEL, { troop: { pages: [LEVEL], mode: 1 }, attributes: true }],
  [E.CAMP_SOLDIER_APTITDE, { troop: { pages: [REFINEMENT], mode: 1 }, attributes: true }],
  [E.HERO_TRAIN_UPDATA, updateHeroPage(F.HERO_TRAINGING, 1)],
  [E.HERO_TALENT_UPDATA, updateHeroPage(F.HERO_TALENT, 0)],
  [E.HERO_QUALITY_UPDATE, { ...updateHeroPage(F.HERO_QUALITYID), list: true }],
  [E.HERO_FATE_UPDATA, updateHeroPage(F.HERO_ENTANGLEMENT)],
  [E.HERO_EVERYDAY_REFRESH, updateHeroPage(F.HERO_TRANSFER, false)],
  // Pages send these events from their own `setData`. Updating a page here would call `setData` again, without end.
  [E.HERO_UPDATA, { list: true }],
  [E.HERO_RED_POINT, {}],
  [E.CAMP_CLICK_LOCK, {}],
  [E.CAMP_HERO_UPDATA, { troop: { pages: [LEVEL, STAR, REFINEMENT, SUPPORT, PHANTOM] }, list: true }],
  [E.HERO_ACTIVE, { list: true }],
  [E.CAMP_ACTIVE, { list: true }],
  [E.PLAYERGROUPS_UPDATE, { list: true }],
  [E.LEGION_BARRACKS_UPDATE, { list: true }],
  [E.COMMON_HERO_SHOW_HIDE, { list: true }],
];

export const REPLIES: readonly [code: number, changes: WindowChanges][] = [
  [API.ProtoHero_HeroUpStarReq, { ...updateHeroPage(F.HERO_ASCEND_STAR, true), list: true }],
  [API.ProtoHero_HeroUpSkillReq, updateHeroPage(F.HERO_SKILL, 1)],
  [API.ProtoHero_HeroUpJobLvReq, updateHeroPage(F.HERO_TRANSFER, true)],
  [API.ProtoHero_HeroSelectJobReq, updateHeroPage(F.HERO_TRANSFER, false)],
  [API.ProtoHero_HeroAttackResetReq, updateHeroPage(F.HERO_UNION, false)],
  [API.ProtoHero_UpgradeHeroAttackReq, updateHeroPage(F.HERO_UNION, false)],
  [API.ProtoHero_HeroResonanceReq, updateHeroPage(F.HERO_ENTANGLEMENT)],
  [API.ProtoPlayer_PlayerGetComRwdSignReq, updateHeroPage(F.HERO_ENTANGLEMENT)],
  [API.ProtoBarracks_ArmyUpgradeStuntReq, { troop: { pages: [SUPPORT], mode: true }, attributes: true }],
  [
    API.ProtoBarracks_ArmyRebirthReq,
    {
      hero: {
        pages: [F.HERO_LV, F.HERO_SKILL, F.HERO_TRAINGING, F.HERO_TALENT, F.HERO_TRANSFER, F.HERO_QUALITYID],
      },
      troop: { pages: [LEVEL, STAR], mode: 3 },
      list: true,
      attributes: true,
    },
  ],
  [API.ProtoHero_CanHeroPhantomBodyReq, phantoms],
  [API.ProtoHero_OpenHeroPhantomBodyInfoTrenchReq, phantoms],
  [API.ProtoBarracks_CanArmyPhantomBodyReq, phantoms],
  [API.ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq, phantoms],
];
