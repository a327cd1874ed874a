import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { ResouMapData } from '../ResouMapData';
import { MONSTER_ID_BASE } from '../rules';
import type { PartData } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';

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

/** Body of the window for a resource. The first march that arrives gathers the resource. */
export class RMapFieldInfo_Collect extends RMapFieldInfoPartBase {
  constructor(component = 'RMapFieldInfo_collect') {
    super(component);
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    const march = this.collectingMarch;
    this.setWarning();
    const title: TextId = march?.IsMy() ? RECALL_TEXT : this.isOpen ? Text.FIELD_GATHER : UNLOCK_TEXT;
    if (!march && !this.isOpen) this.warnAboutTech();
    for (const name of ['Btn_Attack', 'Btn_collect']) {
      this.setButton(name, title);
      this.showOtherMarch(name, ALLY_GATHERS_TEXT, WILL_FIGHT_TEXT);
    }
    if (this.hlTMData?.data.includes(`:${FOOD_ID}:`) && ResouMapData.IsFoodMax()) {
      this.setWarning(FOOD_FULL_TEXT);
      if (!march) this.setButton('Btn_Attack', null, false);
    }
    this.m_comBase.setPage('c_auto', march?.IsMy() && this.isAutomatic ? 1 : 0);
    this.see('btn_set', FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_QH));
    this.showDrops(FunctionManageIdx.RMAP_RESOU);
    this.watchGathering();
  }
}

export class RMapFieldInfo_Monster extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_monster');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    const { power, npcLv } = this.detailsData;
    const nextLevel = CharData.huntWildLv + 1;
    this.write('Text_MonPower', ComFunConfig.frameValue2(power));
    this.write(
      'Text_Award',
      `${TemplateReader.getLanguageById(nextLevel <= npcLv ? FIRST_REWARDS_TEXT : REWARDS_TEXT)}:`,
    );
    this.setWarning();
    const isTooStrong = nextLevel < npcLv;
    if (isTooStrong)
      this.setWarning(
        WEAKER_FIRST_TEXT,
        TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, MONSTER_ID_BASE + nextLevel)?.name,
        nextLevel,
      );
    else if (!this.isOpen) this.warnAboutTech(NEEDS_TECH_TEXT);
    this.setButton('Btn_hunter', isTooStrong ? FIND_TEXT : this.isOpen ? Text.HUNT : UNLOCK_TEXT);
    this.see('lbl_res1', !isTooStrong && this.isOpen);
    this.showDrops(FunctionManageIdx.RMAP_MONSTER);
  }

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
    this.setWarning();
    this.setButton('Btn_Attack', GO_TEXT);
    this.showOtherMarch('Btn_Attack', ALLY_STANDS_TEXT, WILL_FIGHT_TEXT);
    const { x, y } = this.detailsData.pos;
    // Players cannot lie in ambush in areas where they cannot fight each other.
    this.setButton('Btn_Ambush', null, ResouMapData.JudgePosIsArea(x, y)?.pvp !== 0);
  }
}

/** Body of the window for a ruin. Several players can search a ruin, each of them once. */
export class RMapFieldInfo_Box extends RMapFieldInfo_Collect {
  constructor() {
    super('RMapFieldInfo_box');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    const { receivePlayerUids: openers } = this.detailsData;
    const isDone = openers.includes(CharData.playerUid);
    if (isDone && !this.collectingMarch) this.setButton('Btn_collect', Text.CLAIMED, false);
    this.write(
      'text_box',
      TemplateReader.getLanguageById2(OPENERS_TEXT, openers.length, this.hlTMData?.data.split(':')[2]),
    );
  }
}
