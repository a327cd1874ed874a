import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { ResouMapData } from '../ResouMapData';
import type { PartData } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';

const RECALL = Text.RECALL;
const ATTACK = Text.FIELD_ATTACK;
const REWARDS = Text.FIELD_REWARDS;
const ALLY_STANDS = Text.ALLY_STANDS;
const WILL_FIGHT = Text.WILL_FIGHT;
const OPENS_IN = Text.OPENS_IN;
const GRAIL_REFRESH = 500;

/** What gives points while somebody stands on it. */
class Prize extends RMapFieldInfoPartBase {
  override showPart(data: PartData): void {
    super.showPart(data);
    const march = this.collectingMarch;
    this.warn();
    this.setButton('Btn_Attack', !march ? Text.FIELD_GATHER : march.IsMy() ? RECALL : ATTACK, !this.isOfAlly);
    this.showDrops();
    this.watchGathering();
  }

  protected get isOfAlly(): boolean {
    const march = this.collectingMarch;
    return !!march && !march.IsMy() && march.IsSameLegionOrMy();
  }
}

export class RMapFieldInfo_KingwarScore extends Prize {
  constructor() {
    super('RMapFieldInfo_kingwar_score');
  }
}

export class RMapFieldInfo_KingwarBox extends Prize {
  constructor() {
    super('RMapFieldInfo_kingwar_box');
  }
}

export class RMapFieldInfo_KingwarGrail extends Prize {
  constructor() {
    super('RMapFieldInfo_kingwar_grail');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.grailTimeUpData();
    timer.loop(GRAIL_REFRESH, this, this.grailTimeUpData);
  }

  private grailTimeUpData(): void {
    const { pos, wildMonsterRefreshTime: told } = this.detailsData;
    const from = ResouMapData.getMapResDataToXY(pos.x, pos.y)?.wildMonsterRefreshTime ?? told;
    const left = from - CharData.time;
    this.setButton('Btn_Attack', null, from > 0 && left <= 0 && !this.isOfAlly);
    if (!from) this.write('Text_Frist', TemplateReader.getLanguageById(Text.GRAIL_TAKEN));
    else if (left > 0)
      this.write('Text_Frist', TemplateReader.getLanguageById2(OPENS_IN, TimeUtil.numberToTime1(left)));
    else this.write('Text_Frist', TemplateReader.getLanguageById(Text.OPEN_NOW));
  }
}

export class RMapFieldInfo_KingwarMonster extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_kingwar_monster');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.warn();
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.write('Text_MonPower', ComFunConfig.frameValue2(this.detailsData.power));
    this.write('Text_Award', `${TemplateReader.getLanguageById(REWARDS)}:`);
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
    this.warn(isAlly ? ALLY_STANDS : march && !march.IsMy() ? WILL_FIGHT : 0);
    for (const button of ['Btn_Attack', 'Btn_dispath']) this.setButton(button, null, !isAlly);
  }
}
