import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { ResouMapData } from '../ResouMapData';
import { MONSTER_ID_BASE } from '../rules';
import type { PartData } from './details';
import { RMapFieldInfoPartBase, SAME_TITLE } from './RMapFieldInfoPartBase';

// A tap on a cell of a field map opens the window `RMapFieldInfo`. Its body depends on what is on the cell: a resource,
// a monster, an empty plot or a ruin. This file has a class for each of them.
//
// The window calls `showPart` whenever it has received new details of the cell. The base class then shows what all bodies
// have in common, and stores what they describe: the table row of the element (`hlTMData`), what the server has sent about
// the cell (`detailsData`), and the march that stands there (`collectingMarch`). The bodies add what their buttons do now:
// send a team, recall it, or lead to what the player lacks. The base class handles the taps on these buttons.

const UNLOCK_TEXT = 800206;
const RECALL_TEXT = Text.RECALL;
const FIND_TEXT = 105168;
const GO_TEXT = 105172;
const ALLY_GATHERS_TEXT = 800152;
const ALLY_STANDS_TEXT = Text.ALLY_STANDS;
const WILL_FIGHT_TEXT = Text.WILL_FIGHT;
const FOOD_FULL_TEXT = 800204;
const WEAKER_FIRST_TEXT = 800087;
const NEEDS_TECH_TEXT = 800058;
const FIRST_REWARDS_TEXT = 800150;
const REWARDS_TEXT = Text.FIELD_REWARDS;
const OPENERS_TEXT = 802126;
const FOOD_ID = '10003';
/** Buttons for the same orders. The layout shows only one of them at a time. */
const ORDER_BUTTONS = ['Btn_Attack', 'Btn_collect'];

/** Body of the window for a resource. The first march that arrives gathers the resource. */
export class RMapFieldInfo_Collect extends RMapFieldInfoPartBase {
  constructor(component = 'RMapFieldInfo_collect') {
    super(component);
  }

  /** Shows the resource, what the player can do, and the progress of the march that gathers it. */
  override showPart(data: PartData): void {
    super.showPart(data);
    const march = this.collectingMarch;
    if (!march) this.offerGathering();
    else if (march.IsMy()) for (const name of ORDER_BUTTONS) this.setButton(name, RECALL_TEXT);
    else for (const name of ORDER_BUTTONS) this.setAttackButton(name, ALLY_GATHERS_TEXT, WILL_FIGHT_TEXT);
    // Replaces any other warning, because there is room for only one.
    if (this.isFoodStoreFull) this.setWarning(FOOD_FULL_TEXT);

    const isSentAutomatically = !!march?.IsMy() && this.isAutomatic;
    this.m_comBase.setPage('c_auto', isSentAutomatically);
    // The button sets up automatic gathering.
    this.setVisible('btn_set', FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_QH));
    this.showDrops(FunctionManageIdx.RMAP_RESOU);
    this.showGatheringProgress();
  }

  /** Whether the resource is food, and the player has no room for more. */
  private get isFoodStoreFull(): boolean {
    const isFood = !!this.hlTMData?.data.includes(`:${FOOD_ID}:`);
    return isFood && ResouMapData.IsFoodMax();
  }

  /** The button sends a team to gather, or leads to the technology that the player lacks. */
  private offerGathering(): void {
    const { hasRequiredTechnology } = this;
    if (!hasRequiredTechnology) this.warnOfMissingTechnology();
    for (const name of ORDER_BUTTONS) this.setButton(name, hasRequiredTechnology ? Text.FIELD_GATHER : UNLOCK_TEXT);
    // `Btn_collect` stays enabled.
    if (this.isFoodStoreFull) this.setButton('Btn_Attack', SAME_TITLE, false);
  }
}

/** Body of the window for a monster. Players must defeat the levels one after the other. */
export class RMapFieldInfo_Monster extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_monster');
  }

  /** Shows the monster's power, what the player can do, and the rewards. */
  override showPart(data: PartData): void {
    super.showPart(data);
    const { power, npcLv: level } = this.detailsData;
    const nextLevel = CharData.huntWildLv + 1;
    const wasDefeated = level < nextLevel;
    const rewardsTitle = TemplateReader.getLanguageById(wasDefeated ? REWARDS_TEXT : FIRST_REWARDS_TEXT);
    this.setText('Text_MonPower', ComFunConfig.frameValue2(power));
    this.setText('Text_Award', `${rewardsTitle}:`);
    this.showHuntButton(level, nextLevel);
    this.showDrops(FunctionManageIdx.RMAP_MONSTER);
  }

  /** The button hunts the monster, finds a weaker one that must be defeated first, or unlocks the technology. */
  private showHuntButton(level: number, nextLevel: number): void {
    const isTooStrong = level > nextLevel;
    const canHunt = !isTooStrong && this.hasRequiredTechnology;
    if (canHunt) this.setButton('Btn_hunter', Text.HUNT);
    else if (isTooStrong) {
      const next = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, MONSTER_ID_BASE + nextLevel);
      this.setWarning(WEAKER_FIRST_TEXT, next?.name, nextLevel);
      this.setButton('Btn_hunter', FIND_TEXT);
    } else {
      this.warnOfMissingTechnology(NEEDS_TECH_TEXT);
      this.setButton('Btn_hunter', UNLOCK_TEXT);
    }
    const staminaCost = 'lbl_res1';
    this.setVisible(staminaCost, canHunt);
  }

  /** Called by `showPart` to show costs. Adds how much stamina the player has, and how much the hunt costs. */
  override reeUpData(): void {
    super.reeUpData();
    const { RESOU_MAP_ATK_MOSTER_CONSUMPTION: need } = SysGameConfig;
    this.showCost('lbl_res1', GameDataConfig.RESOURCE_ID_TI_LI, CharData.QHPhysicalStrength, need);
  }
}

/** Body of the window for an empty plot, on which a march may stand. */
export class RMapFieldInfo_Area extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_area');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.setButton('Btn_Attack', GO_TEXT);
    this.setAttackButton('Btn_Attack', ALLY_STANDS_TEXT, WILL_FIGHT_TEXT);
    const { x, y } = this.detailsData.pos;
    // Players cannot lie in ambush in areas where they cannot fight each other.
    this.setButton('Btn_Ambush', SAME_TITLE, ResouMapData.JudgePosIsArea(x, y)?.pvp !== 0);
  }
}

/**
 * Body of the window for a ruin. A march searches a ruin in the same way as it gathers a resource. Several players can search
 * it, each of them once.
 */
export class RMapFieldInfo_Box extends RMapFieldInfo_Collect {
  constructor() {
    super('RMapFieldInfo_box');
  }

  /** Shows how many players have searched the ruin, and how many can. */
  override showPart(data: PartData): void {
    super.showPart(data);
    const { receivePlayerUids: searchers } = this.detailsData;
    const hasSearched = searchers.includes(CharData.playerUid);
    if (hasSearched && !this.collectingMarch) this.setButton('Btn_collect', Text.CLAIMED, false);
    // The column `data` of a ruin is "type:item:players".
    const maxSearchers = this.hlTMData?.data.split(':')[2];
    this.setText('text_box', TemplateReader.getLanguageById2(OPENERS_TEXT, searchers.length, maxSearchers));
  }
}
