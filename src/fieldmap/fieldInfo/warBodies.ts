import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { ResouMapData } from '../ResouMapData';
import type { PartData } from './details';
import { RMapFieldInfoPartBase, SAME_TITLE } from './RMapFieldInfoPartBase';

const RECALL_TEXT = Text.RECALL;
const ATTACK_TEXT = Text.FIELD_ATTACK;
const REWARDS_TEXT = Text.FIELD_REWARDS;
const ALLY_STANDS_TEXT = Text.ALLY_STANDS;
const WILL_FIGHT_TEXT = Text.WILL_FIGHT;
const OPENS_IN_TEXT = Text.OPENS_IN;
const GRAIL_REFRESH_MS = 500;

/** Says that marches can take the grail now, or in how many seconds. */
const openingText = (secondsLeft: number): string =>
  secondsLeft > 0
    ? TemplateReader.getLanguageById2(OPENS_IN_TEXT, TimeUtil.numberToTime1(secondsLeft))
    : TemplateReader.getLanguageById(Text.OPEN_NOW);

/** Body of the window for an element that gives points while a march holds it. */
class ScoreElement extends RMapFieldInfoPartBase {
  /** Sets the button: gather, recall the own march, or attack another one. Marches of allies cannot be attacked. */
  override showPart(data: PartData): void {
    super.showPart(data);
    this.setButton('Btn_Attack', this.buttonText, !this.isHeldByAlly);
    this.showDrops();
    this.showGatheringProgress();
  }

  private get buttonText(): TextId {
    const march = this.collectingMarch;
    if (!march) return Text.FIELD_GATHER;
    return march.IsMy() ? RECALL_TEXT : ATTACK_TEXT;
  }

  protected get isHeldByAlly(): boolean {
    const march = this.collectingMarch;
    return !!march && !march.IsMy() && march.IsSameLegionOrMy();
  }
}

/** Body of the window for an element that only gives points. */
export class RMapFieldInfo_KingwarScore extends ScoreElement {
  constructor() {
    super('RMapFieldInfo_kingwar_score');
  }
}

/** Body of the window for a chest. */
export class RMapFieldInfo_KingwarBox extends ScoreElement {
  constructor() {
    super('RMapFieldInfo_kingwar_box');
  }
}

/** Body of the window for the grail, which gives points to the march that carries it. */
export class RMapFieldInfo_KingwarGrail extends ScoreElement {
  constructor() {
    super('RMapFieldInfo_kingwar_grail');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.grailTimeUpData();
    timer.loop(GRAIL_REFRESH_MS, this, this.grailTimeUpData);
  }

  /** Shows when the grail can be taken, or that a march has already taken it. */
  private grailTimeUpData(): void {
    const { pos, wildMonsterRefreshTime: reportedTime } = this.detailsData;
    const openingTime = ResouMapData.getMapResDataToXY(pos.x, pos.y)?.wildMonsterRefreshTime ?? reportedTime;
    const secondsLeft = openingTime - CharData.time;
    const isOpen = openingTime > 0 && secondsLeft <= 0;
    this.setButton('Btn_Attack', SAME_TITLE, isOpen && !this.isHeldByAlly);
    // A grail that a march has taken has no opening time.
    this.setText(
      'Text_Frist',
      openingTime ? openingText(secondsLeft) : TemplateReader.getLanguageById(Text.GRAIL_TAKEN),
    );
  }
}

/** Body of the window for a monster of the king war. */
export class RMapFieldInfo_KingwarMonster extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_kingwar_monster');
  }

  override showPart(data: PartData): void {
    super.showPart(data);
    this.setButton('Btn_hunter', Text.HUNT);
    this.showDrops();
    this.setText('Text_MonPower', ComFunConfig.frameValue2(this.detailsData.power));
    this.setText('Text_Award', `${TemplateReader.getLanguageById(REWARDS_TEXT)}:`);
  }
}

/** Body of the window for an empty cell of the king war, on which a march may stand. */
export class RMapFieldInfo_KingwarArea extends RMapFieldInfoPartBase {
  constructor() {
    super('RMapFieldInfo_kingwar_area');
  }

  /** Players can go to a free cell or attack a march there, unless it belongs to an ally. */
  override showPart(data: PartData): void {
    super.showPart(data);
    const march = this.collectingMarch;
    const isEnemy = !!march && !march.IsSameLegionOrMy();
    const isAlly = !!march && !march.IsMy() && !isEnemy;
    this.setWarning(isAlly ? ALLY_STANDS_TEXT : isEnemy ? WILL_FIGHT_TEXT : 0);
    for (const button of ['Btn_Attack', 'Btn_dispath']) this.setButton(button, SAME_TITLE, !isAlly);
  }
}
