import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import type { RequestName } from '../../src/proto/Proto';
import { onRequest } from '../core/handlers';
import { need } from '../core/Refusal';
import { isOpen } from './functions';

const F = FunctionManageIdx;

/**
 * Functions, each with the requests that are refused until it is open. Clients send these requests only from windows
 * that open with the function. All other requests check their function in their own handlers.
 */
const ASKED_WITH: [FunctionManageIdx, ...RequestName[]][] = [
  [F.MILITARY, 'ProtoPlayer_PlayerUpgradeMilitaryReq', 'ProtoPlayer_PlayerMilitaryDayRewardReq'],
  [F.ILLUSTRATED, 'ProtoHero_HeroUpgradePictureReq'],
  [F.HOME_CAMP_UPSTAR, 'ProtoBarracks_BarracksUpgradeSoldierStarReq', 'ProtoBarracks_BarracksWakenBeforeStageReq'],
  [F.REBIRTH, 'ProtoBarracks_ArmyRebirthReq'],
  [F.HERO_ENTANGLEMENT, 'ProtoHero_HeroUpgradeHeroYuanLvReq'],
  [F.HERO_CHANGE_SK, 'ProtoHero_HeroResonanceReq', 'ProtoHero_HeroOpen3sResonanceLocationReq'],
  [F.HERO_QUALITYID, 'ProtoHero_HeroUpgradeQualityReq'],
  [F.HERO_UNION, 'ProtoHero_UpgradeHeroAttackReq', 'ProtoHero_HeroAttackResetReq'],
  [F.HERO_PHANTOM, 'ProtoHero_OpenHeroPhantomBodyInfoTrenchReq', 'ProtoHero_CanHeroPhantomBodyReq'],
  [F.HERO_PHANTOM_MAKE, 'ProtoPlayer_PlayerActivatePhantomBodyReq'],
  [F.ARMY_PHANTOM, 'ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq', 'ProtoBarracks_CanArmyPhantomBodyReq'],
];

for (const [id, ...names] of ASKED_WITH)
  for (const name of names) onRequest(name, ({ player }) => need(isOpen(player, id), Text.NOT_OPEN));
