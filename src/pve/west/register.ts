/*
 * Importing this module wires the western campaign into the rest of the program through its side
 * effects: it adds the windows, the handlers for server messages and battle results, and the
 * entries that other features look up by id. Almost everything is handed over as a function, so
 * state is read when somebody asks and not at import. The logic itself stays in InstanceZSXYLogic.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addHandlers, addHooks } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { shopProgress } from '../../shop/shopProgress';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { interiorModes, ModePart } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { popup } from '../panelKinds';
import { chapterOf } from '../trials/trialRules';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { ZSXYSelectBossData } from './ZSXYSelectBossData';

const { PANELLAYER } = PanelManageLayer;
/**
 * The windows' code sits behind a dynamic import, so this call does not load it. `_class` is a
 * plain string: renaming a class such as InstanceZSXYSelectBoss has to be repeated here.
 */
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_ZSXY,
    _class: 'InstanceZSXY',
    resName: ['FuBen', 'Common', 'Head', 'SceneSwitch'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.INSTANCE_ZSXY,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_BATTLE,
    _class: 'InstanceZSXYSelectBoss',
    ...popup,
    // The path opens this window with `{ tempId }`. The window refuses to show if no stage has
    // that id.
    record: () => new ZSXYSelectBossData(),
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_MALL,
    _class: 'InstanceZSXYMall',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_BUFF,
    _class: 'InstanceZSXYBuff',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_HERO,
    _class: 'InstanceZSXYHero',
    ...popup,
  },
);

addHandlers({
  ProtoCampaign_CampaignGetFbWestReq: InstanceZSXYLogic.recvGetInfo,
  ProtoCampaign_CampaignBuyFbWestBuffReq: InstanceZSXYLogic.recvBuyFbWestBuff,
  ProtoCampaign_CampaignSweepFbWestReq: InstanceZSXYLogic.recvSweepAway,
  ProtoCampaign_CampaignResetFbWestReq: InstanceZSXYLogic.recvReset,
  ProtoCampaign_CampaignSetFbWestTeamsReq: InstanceZSXYLogic.recvCampaignSetFbWestTeams,
  ProtoCampaign_CampaignGetFbWestStarsAwardReq: InstanceZSXYLogic.recvCampaignGetFbWestStarsAward,
  ProtoCampaign_CampaignGetFbWestRankReq: InstanceZSXYLogic.recvGetRank,
});
addHooks({ InstanceZSXYLogic });
// Has to be the battle type that the boss window passes to setUpFight.
CampaginLogic.onResult(BattleType.COMBAT_TYPE_ZSXY, InstanceZSXYLogic.recvCampaignBattleFbWest);
instanceEntries.set(FunctionManageIdx.INSTANCE_ZSXY, {
  attemptsLeft: InstanceZSXYLogic.getResetCount,
  hasRedDot: InstanceZSXYLogic.isShowRedDot,
});
// A `maxPass` of 205 gives chapter 2.
shopProgress.set(GameDataConfig.SHOP_TYPE_ZSXY, () => chapterOf(InstanceZSXYLogic.data.maxPass));
interiorModes.set(FBInteriorID.ZSXY, {
  // Adds two checks as numbers, where true counts as 1, so 1 + 1 = 2 if both hold. The check with
  // `true` is skipped when checkResetTimes() fails.
  attemptsLeft() {
    const canBegin = InstanceZSXYLogic.checkResetTimes() && InstanceZSXYLogic.checkSweepAwayTimes(true);
    return Number(InstanceZSXYLogic.checkSweepAwayTimes()) + Number(canBegin);
  },
  // Looks up its own entry, which exists by the time anybody can call this. The attemptsLeft above
  // ignores both arguments.
  canSweep: () => interiorModes.get(FBInteriorID.ZSXY)!.attemptsLeft(ModePart.ALL, false) > 0,
  hasProgress: () => InstanceZSXYLogic.checkCanSweepAway(),
});

declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
