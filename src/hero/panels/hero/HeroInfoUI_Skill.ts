import { ComFunConfig } from '../../../core/ComFunConfig';
import { affordableSteps } from '../../../core/costs';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { splitList } from '../../../core/splitList';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices, showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { skillSteps } from '../../heroes/rules';
import { awakeningStage, baseForm } from '../shared/awakening';
import { playerExperience } from '../shared/LevelPage';
import { press } from '../shared/press';
import { growsWithLevel } from '../../heroes/skillTexts';
import { lenderOf, Look, showSkill, showSkillOf } from '../shared/skillCell';
import { Page } from '../../../ui/framework/Page';
import { canFillRank } from './training';

type Cell = UiOf<'Hero3/skill_choice'>;
type Effect = 'skill1' | 'skill10';

const { API } = Proto;
const COMBAT = 0;
const HOME = 1;
/** Values of `mode` in requests: raise a skill by one level, or as far as the hero's level allows. */
const ONE_LEVEL = 1;
const SEVERAL_LEVELS = 2;
/**
 * Page numbers of the UI controller "c_unactive", by the state of the selected skill. `home`: a skill for stationed
 * heroes. `allTop`: all combat skills have the highest level.
 */
const State = { open: 0, locked: 1, top: 2, home: 3, allTop: 4 };
/**
 * Page numbers of the UI controller "c_all": raising all skills at once is still locked, is unlocked, or no skill can
 * be raised.
 */
const All = { closed: 0, open: 1, nothing: 2 };
/** Page numbers of the UI controller "c_tips", which marks a skill slot: no mark, highest level, newly unlocked. */
const Mark = { none: 0, top: 1, fresh: 2 };
const AT_LIMIT_TEXT = 209016;
const STRONGER_TEXT = 209028;
const STAR_FIRST_TEXT = 212126;

/** Whether a combat skill is below the highest level that the hero's level allows. */
export function canRise(hero: HeroDataClass, place: number): boolean {
  const level = hero.FSkLv[place];
  return level > 0 && level < Math.min(HeroData.HeroSkillLv, HeroData.getDataLv(hero.lv));
}

/**
 * Whether all learned skills are at the highest level, so that the hero must first unlock another skill: with a star,
 * or in some editions of the game by training.
 */
const waitsForNewSkills = ({ FSkLv }: HeroDataClass): boolean =>
  FSkLv.every((level) => level < 1 || level >= HeroData.HeroSkillLv);

/** The hero level that allows one more level for every skill. */
function levelForAllSkills(hero: HeroDataClass): number {
  return Math.min(SysGameConfig.HERO_LV_MAX, Math.max(...hero.FSkLv.map((level) => HeroData.getTMLv(level + 1))));
}

function nextCost(hero: HeroDataClass, place: number): string {
  return HeroData.getCostAry(hero.FSkLv[place] + 1, COMBAT, hero.potential, hero.OldFSkLv[place]);
}

/**
 * Number of levels and total cost of one tap that raises these skills as far as the books and the hero's level allow.
 */
function affordableLevels(hero: HeroDataClass, places: readonly number[]): { count: number; cost: string } {
  const costOf = (shown: number, counted: number) => HeroData.getCostAry(shown, COMBAT, hero.potential, counted);
  return affordableSteps(...places.map((place) => skillSteps(hero.OldFSkLv[place], hero.lv, costOf)));
}

/** The skills of a hero. Combat skills are raised here. Home skills, for stationed heroes, are only shown. */
export class HeroInfoUI_Skill extends Page<'Hero3/HeroInfoUI_Skill'> {
  private hero: HeroDataClass | undefined;
  private side = COMBAT;

  constructor() {
    super('Hero3/HeroInfoUI_Skill');
    const { view } = this;
    const list = view.getChild('lst_Skill');
    list.setRenderer(this, this.skillRender);
    list.on('clickitem', this, () => this.showDescrip(list.selectedIndex));
    view.getChild('btn_L').onClick(this, this.showGroup, [COMBAT]);
    view.getChild('btn_R').onClick(this, this.showGroup, [HOME]);
    view.getChild('btn_UpLevel').onClick(this, this.onUpLevel);
    view.getChild('btn_UpLevel10').onClick(this, this.onClickLevel);
    view.getChild('btn_UpLevelAll').onClick(this, this.upAllSkill);
  }

  private get place(): number {
    return Math.max(0, this.view.getChild('lst_Skill').selectedIndex);
  }

  /** `mode` is above 0 after a reply: the selected skill then stays, and its level-up effect is played. */
  setData(hero: HeroDataClass | undefined = this.hero, mode: number | boolean = 0): void {
    if (!hero) return;
    const { view } = this;
    const stays = mode !== 0 && hero === this.hero;
    this.hero = hero;
    GameEventManager.on(GameEventType.HERO_SKILL_CLICK, this, this.setClickLevel);
    GameEventManager.onMsg(API.ProtoHero_HeroOneKeyUpSkillReq, this, this.onAllRaised);
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    this.drawAll(hero);
    if (!stays) {
      this.hideEffects();
      this.showGroup(this.side);
      return;
    }
    this.drawList();
    this.showDescrip(this.place);
    if (mode && !HeroData.inst.skillUpType) this.playEffect(this.place, 'skill1');
  }

  private onAllRaised(): void {
    this.setData(this.hero, ONE_LEVEL);
  }

  private drawAll(hero: HeroDataClass): void {
    const { view } = this;
    const red = HeroData.HeroGetRed(FunctionManageIdx.HERO_SKILL, hero);
    for (const name of ['btn_L', 'btn_UpLevelAll', 'btn_UpLevel', 'btn_UpLevel10'] as const)
      view.getChild(name).showRedPoint(red);
    const rises = hero.FSkLv.some((_, place) => canRise(hero, place));
    const opened = CharData.lv >= FunctionManage.inst.getOpenLV(FunctionManageIdx.HERO_SKILL_ALL);
    view.setPage('c_all', !rises ? All.nothing : opened ? All.open : All.closed);
    const waiting = waitsForNewSkills(hero);
    const atPlayer = hero.lv >= CharData.lv && !waiting;
    view.getChild('text_lv').visible = !atPlayer;
    view.getChild('text_lv2').visible = atPlayer;
    view.getChild('text_lv').text = waiting
      ? TemplateReader.getLanguageById(CharData.isTV() ? Text.TRAIN_TO_LEARN : STAR_FIRST_TEXT)
      : TemplateReader.getLanguageById(Text.RAISE_HERO, [hero.lv, levelForAllSkills(hero)]);
  }

  // List and description of the skills

  private showGroup(group: number): void {
    this.side = group;
    this.view.setPage('c_group', group);
    this.drawList();
    this.view.getChild('lst_Skill').selectedIndex = 0;
    this.showDescrip(0);
  }

  private drawList(): void {
    const { FSkId, ASkId } = this.hero!;
    this.view.getChild('lst_Skill').numItems = (this.side === COMBAT ? FSkId : ASkId).length;
  }

  private get newSkills(): Record<string, boolean> {
    return this.side === COMBAT ? HeroData.HeroSkillNew : HeroData.HeroSkillSNew;
  }

  private skillRender(place: number, cell: Cell): void {
    const hero = this.hero!;
    const isCombat = this.side === COMBAT;
    const skill = (isCombat ? hero.FSkId : hero.ASkId)[place];
    const level = (isCombat ? hero.FSkLv : hero.ASkLv)[place];
    const look = level > 0 ? Look.learned : Look.locked;
    const slot = cell.getChild('comSlot');
    if (isCombat) showSkillOf(cell, lenderOf(hero.id, skill), skill, level, look);
    else {
      cell.setPage('c_fate', 0);
      showSkill(slot, skill, 0, look, ComSlot.SKILLS);
    }
    slot.setPage('c_tpye', isCombat ? 0 : 1);
    slot.getChild('txt_mask').text = level > 0 ? '' : HeroData.getSkillMask(place, hero.id, this.side);
    const fresh = level > 0 && !!this.newSkills[`${hero.id}${skill}`];
    slot.setPage('c_tips', fresh ? Mark.fresh : isCombat && level >= HeroData.HeroSkillLv ? Mark.top : Mark.none);
    cell.showRedPoint(isCombat && !fresh && canRise(hero, place) && !HeroData.setIsCanUp(nextCost(hero, place)));
  }

  private showDescrip(place: number): void {
    const hero = this.hero!;
    if (this.side === COMBAT) this.describeBattle(hero, place);
    else this.describeHome(hero, place);
    const key = `${hero.id}${(this.side === COMBAT ? hero.FSkId : hero.ASkId)[place]}`;
    if (!this.newSkills[key]) return;
    delete this.newSkills[key];
    GameEventManager.event(GameEventType.HERO_RED_POINT);
    this.drawList();
  }

  private describeBattle(hero: HeroDataClass, place: number): void {
    const { view } = this;
    const skill = hero.FSkId[place];
    const level = hero.FSkLv[place];
    const top = HeroData.HeroSkillLv;
    const atLimit = level >= HeroData.getDataLv(hero.lv);
    view.setPage(
      'c_unactive',
      hero.FSkLv.every((one) => one >= top)
        ? State.allTop
        : level < 1
          ? State.locked
          : level >= top
            ? State.top
            : State.open,
    );
    view.getChild('text_prompt').text =
      level < 1
        ? HeroData.getSkillStarTip(place, hero.id, COMBAT)
        : level >= top
          ? TemplateReader.getLanguageById(Text.HIGHEST_LEVEL)
          : atLimit
            ? TemplateReader.getLanguageById(AT_LIMIT_TEXT)
            : '';
    const now = HeroData.getSkillDesc(skill, Math.max(level, 1), hero.id);
    const next = level < top ? HeroData.getSkillDesc(skill, level + 1, hero.id) : '';
    this.drawText(TemplateReader.getTemplateById(TemplateReader.SKILL, skill), level, now);
    view.getChild('text_desc2').text =
      next === now && growsWithLevel(skill) ? TemplateReader.getLanguageById(STRONGER_TEXT) : next;
    this.drawCost();
    const awakened = HeroData.isJXSkill(skill) || !HeroData.isHaveJXSkill(skill);
    view.setPage('c_change', awakened);
    view.getChild('text_tips').text = awakeningStage(place);
    const preview = view.getChild('btn_tips');
    press(preview, this, () =>
      openPanel(PanelManageIdx.HERO_UP_SKILL, {
        idx: place,
        skillID: baseForm(skill),
        skillLv: level,
        heroID: hero.id,
      }),
    );
  }

  private describeHome(hero: HeroDataClass, place: number): void {
    const { view } = this;
    const skill = hero.ASkId[place];
    const level = hero.ASkLv[place];
    view.setPage('c_change', 1);
    view.setPage('c_unactive', level < 1 ? State.locked : State.home);
    view.getChild('text_prompt').text = level < 1 ? HeroData.getSkillStarTip(place, hero.id, HOME) : '';
    this.drawText(
      TemplateReader.getTemplateById(TemplateReader.SKILLS, skill),
      level,
      HeroData.getSkillSDesc(skill, Math.max(level, 1), hero.id),
    );
  }

  private drawText(row: { name: unknown; tips: unknown } | undefined, level: number, desc: string): void {
    const { view } = this;
    const tags = splitList(row?.tips).map((id) => HeroData.getTipName(id));
    view.getChild('text_Name').text = String(row?.name ?? '');
    view.getChild('com_lv').title = level > 0 ? `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${level}` : '';
    view.getChild('text_desc').text = desc;
    (['com_tips1', 'com_tips2'] as const).forEach((name, i) => {
      view.getChild(name).title = tags[i] ?? '';
      view.getChild(name).visible = !!tags[i];
    });
  }

  private drawCost(): void {
    const { view, place } = this;
    const hero = this.hero!;
    const several = affordableLevels(hero, [place]);
    view.getChild('btn_UpLevel10').title = TemplateReader.getLanguageById2(Text.RAISE_TIMES, several.count || 1);
    showPrices([view.getChild('com_costMore')], several.cost);
    showPrices([view.getChild('com_costAll')], affordableLevels(hero, [...hero.FSkLv.keys()]).cost);
    const cost = nextCost(hero, place);
    const label = view.getChild('com_cost');
    label.visible = !!cost;
    if (!cost) return;
    const icon = label.getChild('icon');
    ComSlot.setComSlot(icon, cost, false).setOnClick(false);
    label.title = ComFunConfig.frameColorCurrItem2(cost);
    press(icon, this, () => showSource(cost));
  }

  refreshItem(): void {
    if (!this.hero) return;
    this.drawAll(this.hero);
    this.drawList();
    if (this.side === COMBAT) this.drawCost();
  }

  // Raising skills

  onUpLevel(): void {
    this.raiseSkill(ONE_LEVEL);
  }

  onClickLevel(): void {
    this.raiseSkill(SEVERAL_LEVELS);
  }

  private raiseSkill(mode: number): void {
    const { hero, place } = this;
    if (
      !hero ||
      this.side !== COMBAT ||
      this.isWaiting(hero) ||
      !(hero.FSkLv[place] > 0) ||
      hero.FSkLv[place] >= HeroData.HeroSkillLv
    )
      return;
    const cost = nextCost(hero, place);
    if (HeroData.setIsCanUp(cost)) showSource(cost);
    else if (!canRise(hero, place)) prompt(Text.HERO_LEVEL_FIRST);
    else {
      HeroData.inst.skillUpType = mode === ONE_LEVEL ? 0 : 1;
      HeroLogic.sendHeroUpSkill(hero.uid, place + 1, mode);
    }
  }

  private isWaiting({ uid }: HeroDataClass): boolean {
    return (
      Requests.isOpen(API.ProtoHero_HeroUpSkillReq, uid) || Requests.isOpen(API.ProtoHero_HeroOneKeyUpSkillReq, uid)
    );
  }

  upAllSkill(): void {
    const { hero } = this;
    if (!hero || this.isWaiting(hero)) return;
    const costs = hero.FSkLv.flatMap((_, place) => (canRise(hero, place) ? [nextCost(hero, place)] : []));
    if (costs.some((cost) => !HeroData.setIsCanUp(cost))) {
      HeroData.inst.skillUpType = 1;
      HeroLogic.sendHeroOneKeyUpSkill(hero.uid);
    } else if (costs.length) showSource(costs[0]);
    else if (waitsForNewSkills(hero))
      GameEventManager.event(
        GameEventType.HERO_CAMP_GOTOPAGE,
        CharData.isTV() ? FunctionManageIdx.HERO_TRAINGING : FunctionManageIdx.HERO_ASCEND_STAR,
      );
    else {
      const way = hero.lv >= CharData.lv && hero.FSkLv.some((level) => level < 1) ? openingHint(hero) : 0;
      if (way) prompt(way);
      else this.cometoLvPage(hero);
    }
  }

  private cometoLvPage(hero: HeroDataClass): void {
    if (hero.lv < CharData.lv) GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_LV);
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, playerExperience());
  }

  // Level-up effects of the skills

  /** `position` counts from 1. Home skills have no effect animation. */
  setClickLevel(position: number, hero: HeroDataClass, kind: number): void {
    if (kind === COMBAT && this.side === COMBAT && hero.id === this.hero?.id) this.playEffect(position - 1, 'skill10');
  }

  setAllClickLevel(position: number, hero: HeroDataClass, kind: number): void {
    this.setClickLevel(position, hero, kind);
  }

  private readonly effects = new Map<string, UiMovieClip>();

  private playEffect(place: number, kind: Effect): void {
    const slot = (this.view.getChild('lst_Skill').rowAt(place) as Cell | null)?.getChild('comSlot');
    if (!slot) return;
    const key = `${place}${kind}`;
    let clip = this.effects.get(key);
    if (!clip) {
      const made = UiPackage.create('UIAni', `ani_${kind}`) as UiMovieClip | null;
      if (!made) return;
      clip = made;
      clip.touchable = false;
      const { x, y } = slot.getChild(kind);
      clip.setXY(x - clip.width / 2, y - clip.height / 2);
      this.effects.set(key, clip);
    }
    const shown = clip;
    slot.addChild(shown);
    shown.visible = true;
    shown.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(null, () => (shown.visible = false)),
    );
    shown.playing = true;
  }

  private hideEffects(): void {
    for (const clip of this.effects.values()) clip.visible = false;
  }
}

/** Text that says how to open the hero's locked skills; 0 if the player cannot open them now. */
function openingHint(hero: HeroDataClass): TextId {
  if (!CharData.isTV()) return HeroData.HeroGetRed(FunctionManageIdx.HERO_ASCEND_STAR, hero) ? STAR_FIRST_TEXT : 0;
  return canFillRank(hero) ? Text.TRAIN_TO_LEARN : 0;
}
