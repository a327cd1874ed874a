import { BattleType } from '../core/BattleType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { TempleArtifactLogic } from '../court/TempleArtifactLogic';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { PictureBookLogic } from '../hero/pictures/PictureBookLogic';
import { EQUIP_RED_TYPE } from '../items/EQUIP_RED_TYPE';
import { EquipData } from '../items/EquipData';
import { LegionLogic } from '../legion/LegionLogic';
import { MilitaryLogic } from '../player/MilitaryLogic';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { ReputationLogic } from '../player/ReputationLogic';
import { ChallengeTaskData } from '../pve/challengeTasks/ChallengeTaskData';
import { InstanceListLogic } from '../pve/InstanceListLogic';
import { GodOfWarData } from '../pvp/godOfWar/GodOfWarData';
import { PantheonData } from '../pvp/pantheon/PantheonData';
import { InnLogic } from '../recruit/InnLogic';
import { PubLogic } from '../recruit/PubLogic';
import { ShopLogic } from '../shop/ShopLogic';
import { VipData } from '../shop/vip/VipData';
import { TaskLogic } from '../tasks/TaskLogic';
import { EventUIData } from './EventUIData';
import { ALL_TACTICS, isShowRedP } from '../hero/tactics/tacticDots';

/** Red dots of the buttons at the lower edge, by the button's name. `key` selects the dot in `MainUnderUI.update`. */
export const barDots: Record<string, { key: string; shows: () => boolean }> = {
  Lord: { key: 'Bag', shows: hasLordDot },
  Hero: {
    key: 'Hero',
    shows: () => HeroLogic.isShowRedPoint() || PictureBookLogic.getOutBool() || HeroLogic.isArmyUp(),
  },
  Pub: { key: 'Pub', shows: () => PubLogic.isShowRedDot() || PubLogic.isFreeReward() || InnLogic.isShowRedDot() },
  Legion: { key: 'Legion', shows: () => LegionLogic.isShowRedDot() },
  Arena: { key: 'Arena', shows: hasArenaDot },
  instance: { key: 'Instance', shows: () => InstanceListLogic.inst.isShowRedDot() },
  Task: { key: 'Task', shows: () => TaskLogic.isShowRedDot() },
  shijian: { key: 'Event', shows: () => EventUIData.isShowRedPoint() },
  Shop: { key: 'Shop', shows: () => ShopLogic.isShowRedDot() },
};

/**
 * Whether the button "lord" has a red dot, because the player can improve something behind it: equipment, temple, fame,
 * head frame, military rank or tactics.
 */
function hasLordDot(): boolean {
  return (
    (FunctionManage.inst.IsOpen(F.LORD_BAG) && EquipData.inst.getRedByRedType(EQUIP_RED_TYPE.RED_EQUIP_ENTER)) ||
    hasTempleDot() ||
    (FunctionManage.inst.IsOpen(F.REPUTATION) &&
      (ReputationLogic.isShowRedDot() || PlayerHeadFrameLogic.inst.isShowRedDot())) ||
    MilitaryLogic.inst.isShowRedDot() ||
    isShowRedP(ALL_TACTICS)
  );
}

/** Whether the player can improve something in his temple: the war drum, the god beasts or the artifacts. */
function hasTempleDot(): boolean {
  const { CharData } = ManageBasis;
  return (
    CharData.canActivityDrumpt() ||
    CharData.drumRedPoint() ||
    CharData.godBeastRedPoint() ||
    // A single artifact can be improved.
    TempleArtifactLogic.getAllRedePoint() ||
    // The level that all artifacts share can be raised.
    TempleArtifactLogic.redForCanUp() ||
    // An artifact can be refined.
    TempleArtifactLogic.getRedPoint()
  );
}

/** Whether the player has challenges or rewards left in one of the contests against other players. */
function hasArenaDot(): boolean {
  if (!FunctionManage.inst.IsOpen(F.HOME_ARENA)) return false;
  return (
    // Fights are left in the arena.
    VipData.getSurplusValue(BattleType.COMBAT_TYPE_JJC) > 0 ||
    PantheonData.inst.getChallengeTimes() > 0 ||
    // The player gets a reward for worshipping the winner of a temple.
    PantheonData.inst.IsNotWorshipped() ||
    [F.HOME_ARENA, F.HOME_PANTHEON, F.HOME_TOWER].some((id) => ChallengeTaskData.inst.isShowRedP(id)) ||
    GodOfWarData.inst.aryRedRewards.length > 0
  );
}
