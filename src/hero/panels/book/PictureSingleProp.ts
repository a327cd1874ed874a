import { explain } from '../../../core/explain';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { stage } from '../../../engine/Stage';
import { changeText } from '../../../player/props';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CommonLabelController } from '../../../ui/widgets/CommonLabelController';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import { CardState, levelOf, stateOf, unitOf } from '../../pictures/pictureCards';
import { nextLevel } from '../../pictures/pictureRules';
import type { PictureSinglePropData } from './PictureSinglePropData';

const HELP_TEXT = 2070001;
const RECORD_TEXT = 2070002;
const STAR_NEEDED_TEXT = 2070003;
const HIGHEST_TEXT = 2070004;
const RED_STAR_NEEDED_TEXT = 2070005;
const FIRST_RED_STAR = 6;
/** Value of `type` for the picture cards of heroes. Picture cards of troop types have 2. */
const HEROES = 1;
const GAINS = [
  ['com_atkup', 'pictureAtk'],
  ['com_defup', 'pictureDef'],
  ['com_hpup', 'pictureMaxhp'],
] as const;

/** Shows one picture card: what its next level gives and needs. */
export class PictureSingleProp extends QF_Window<'Picture/star_up'> {
  private record!: PictureSinglePropData;
  private level: number | undefined;
  /** Number of upgrades made while the window is open. */
  private upgrades = 0;

  constructor() {
    super('Picture/star_up');
    const help = this.view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    this.view.getChild('btn_jh').onClick(this, this.upgrade);
  }

  override onDisplay(record: PictureSinglePropData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.upgrades = 0;
    HeroData.inst.isFloatWorld = false;
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroUpgradePictureReq, this, this.onReply);
    this.show();
    return true;
  }

  override onHide(): void {
    super.onHide();
    HeroData.inst.isFloatWorld = true;
    GameEventManager.event(GameEventType.HERO_PICPROP_CLOSE, this.upgrades);
  }

  private get row() {
    const { type, id } = this.record;
    return type === HEROES
      ? TemplateReader.getTemplateById(TemplateReader.HERO, id)!
      : TemplateReader.getTemplateById(TemplateReader.ARMY, id)!;
  }

  private upgrade(): void {
    const { type, id } = this.record;
    const unit = unitOf(type, id);
    if (unit && stateOf(type, id) !== CardState.NO_ACTION) PictureBookLogic.sendUpgrade(type, unit.uid);
  }

  private get next(): number {
    return nextLevel(this.level, this.row);
  }

  private show(): void {
    const { view, row } = this;
    const { type, id } = this.record;
    this.level = levelOf(type, id);
    const canAct = stateOf(type, id) !== CardState.NO_ACTION;
    view.setPage('c_btnc', this.level === undefined ? 0 : 1);
    view.setPage('c_btns', canAct ? 0 : 1);
    view.getChild('btn_jh').setPage('c_ani', canAct);
    view.getChild('btn_jh').enabled = canAct;
    view.getChild('btn_jh').getChild('face').title = TemplateReader.getLanguageById(
      this.level === undefined ? Text.ACTIVATE : Text.UPGRADE,
    );
    const kind = type === HEROES ? GameDataConfig.COST_TYPE_HERO : GameDataConfig.COST_TYPE_ARMY;
    for (const n of [1, 2] as const) {
      ComSlot.setComSlot(view.getChild(`com_hero${n}`), `${kind}:${id}:0`).setOnClick(false);
      view.getChild(`text_heroname${n}`).text = row.name;
      view.getChild(`com_star${n}`).setPage('c_star', n === 1 ? (this.level ?? this.next) : this.next);
    }
    for (const [name, column] of GAINS) {
      const line = view.getChild(name);
      line.visible = !!row[column];
      line.getChild('text_prop1').text = String(valueAt(row[column], this.level));
      line.getChild('text_prop2').text = String(valueAt(row[column], this.next));
    }
    view.getChild('text_tips').text = this.tip();
  }

  private tip(): string {
    const { type, id } = this.record;
    const words = [TemplateReader.getLanguageById(type === HEROES ? Text.HEROES : Text.TROOPS), this.row.name];
    if (this.level === undefined) return TemplateReader.getLanguageById2(RECORD_TEXT, ...words);
    if (this.level >= GameDataConfig.HERO_STAR) return TemplateReader.getLanguageById(HIGHEST_TEXT);
    const star = stateOf(type, id) === CardState.NO_ACTION ? (unitOf(type, id)?.star ?? 0) + 1 : this.next;
    return star < FIRST_RED_STAR
      ? TemplateReader.getLanguageById2(STAR_NEEDED_TEXT, ...words, star)
      : TemplateReader.getLanguageById2(RED_STAR_NEEDED_TEXT, ...words, star - FIRST_RED_STAR + 1);
  }

  /** Replies about other cards also arrive here. They do not change the level of the shown card. */
  private onReply(): void {
    const { type, id } = this.record;
    const before = this.level;
    const now = levelOf(type, id);
    if (now === before) return;
    this.upgrades++;
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      x: stage.width / 2,
      y: stage.height / 2 + 100,
      mapParam: {
        aryItem: GAINS.filter(([, column]) => this.row[column]).map(([, column]) => ({
          des: changeText(
            TemplateReader.getPropertyToNameEx(this.row[column]),
            String(valueAt(this.row[column], now) - valueAt(this.row[column], before)),
          ),
          moveType: 0,
        })),
      },
    });
    if (stateOf(type, id) === CardState.NO_ACTION) this.closeInterface();
    else this.show();
  }
}

/** Fixed value of an attribute at a level; 0 if the card is not activated. */
const valueAt = (column: string, level: number | undefined): number =>
  level === undefined ? 0 : Number(splitPlaces(column)[level]?.split('_')[2] ?? 0);
