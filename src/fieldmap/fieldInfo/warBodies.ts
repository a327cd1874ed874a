import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { ResouMapData } from '../ResouMapData';
import type { PartData } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';

const RECALL_TEXT = Text.RECALL;
const ATTACK_TEXT = Text.FIELD_ATTACK;
const REWARDS_TEXT = Text.FIELD_REWARDS;
const ALLY_STANDS_TEXT = Text.ALLY_STANDS;
const WILL_FIGHT_TEXT = Text.WILL_FIGHT;
const OPENS_IN_TEXT = Text.OPENS_IN;
const GRAIL_REFRESH_MS = 500;

/** Body of the window for an element that gives points while a march holds it. */
class ScoreElement extends RMapFieldInfoPartBase {
  override showPart(data: PartData): void {
    super.showPart(data);
    const march = this.collectingMarch;
    this.setWarning();
    this.setButton(
      'Btn_Attack',
      !march ? Text.FIELD_GATHER : march.IsMy() ? RECALL_TEXT : ATTACK_TEXT,
      !this.isHeldByAlly,
    );
    this.showDrops();
    this.watchGathering();
  }

  protected get isHeldByAlly(): boolean {
    const march = this.collectingMarch;
    return !!march && !march.IsMy() && march.IsSameLegionOrMy();
  }
}

export class RMapFieldInfo_KingwarScore extends ScoreElement {
  constructor() {
    super('RMapFieldInfo_kingwar_score');
  }
}

export class RMapFieldInfo_KingwarBox extends ScoreElement {
  constructor() {
    super('RMapFieldInfo_kingwar_box');
  }
}

export class RMapFieldInfo_KingwarGrail extends ScoreElement {
  constructor() {
    super('RMapFieldInfo_kingwar_grail');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.grailTimeUpData();
    timer.loop(GRAIL_REFRESH_MS, this, this.grailTimeUpData);
  }

  private grailTimeUpData(): void {
    const { pos, wildMonsterRefreshTime: reportedTime } = this.detailsData;
    const openingTime = ResouMapData.getMapResDataToXY(pos.x, pos.y)?.wildMonsterRefreshTime ?? reportedTime;
    const secondsLeft = openingTime - CharData.time;
    this.setButton('Btn_Attack', null, openingTime > 0 && secondsLeft <= 0 && !this.isHeldByAlly);
    if (!openingTime) this.write('Text_Frist', TemplateReader.getLanguageById(Text.GRAIL_TAKEN));
    else if (secondsLeft > 0)
      this.write('Text_Frist', TemplateReader.getLanguageById2(OPENS_IN_TEXT, TimeUtil.numberToTime1(secondsLeft)));
    else this.write('Text_Frist', TemplateReader.getLanguageById(Text.OPEN_NOW));
  }
}

export class RMapFieldInfo_KingwarMonster extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_kingwar_monster');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.setWarning();
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.write('Text_MonPower', ComFunConfig.frameValue2(this.detailsData.power));
    this.write('Text_Award', `${TemplateReader.getLanguageById(REWARDS_TEXT)}:`);
  }
}

export class RMapFieldInfo_KingwarArea extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_kingwar_area');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    const march = this.collectingMarch;
    const isAlly = !!march && !march.IsMy() && march.IsSameLegionOrMy();
    this.setWarning(isAlly ? ALLY_STANDS_TEXT : march && !march.IsMy() ? WILL_FIGHT_TEXT : 0);
    for (const button of ['Btn_Attack', 'Btn_dispath']) this.setButton(button, null, !isAlly);
  }
}
