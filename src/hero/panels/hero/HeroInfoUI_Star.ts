import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { baseQuality, starRow } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { SkillOf } from '../detail/skillRecords';
import { awakeningStage } from '../shared/awakening';
import { press } from '../shared/press';
import { Look, showSkill, type SkillSlot } from '../shared/skillCell';
import { StarPage, type StarStep } from '../shared/StarPage';
import { learnsByTraining, SkillKind } from '../../heroes/skillOpenings';

/** Shows the text `text_tips` on a skill. */
const LOOK_WITH_NOTE = Look.later;
const BATTLE_SKILLS = 4;
const AWAKENS_AT_TEXT = 1106028;
/** Pages of "c_skill": which skills the page shows. */
enum ShownSkills {
  NONE,
  NEXT_AWAKENING,
  ALL = 3,
}

/**
 * Page that raises the star of a hero. The first stars open his skills; later ones awaken them, which replaces a skill
 * by a stronger form. `drawSkills` shows which skill the next stars open or awaken. `StarPage` has everything else.
 */
export class HeroInfoUI_Star extends StarPage<HeroDataClass, 'Hero3/HeroInfoUI_Star'> {
  /** The skills that the hero unlocks next, with the star that unlocks them, each as "kind:star:skill". */
  private skillUpAry: string[] = [];

  constructor() {
    super('Hero3/HeroInfoUI_Star', ['souls', 'stones', 'silver']);
    const { view } = this;
    view.getChild('btn_allSkill').onClick(this, this.openUpSkillPage);
    const skills = view.getChild('lst_skill');
    skills.itemRenderer = (index: number, slot: SkillSlot) => this.allSkillRender(index, slot);
    skills.on('clickitem', this, (slot: SkillSlot) => this.getClickSkillSlot(skills.getChildIndex(slot)));
  }

  /** Cost of the next star, and the attributes of the current and the next star. */
  protected override stepOf(hero: HeroDataClass): StarStep {
    const nextStar = starRow(hero.star + 1);
    const quality = baseQuality(hero.id);
    // The table has a column of costs for each quality: "silver,stones".
    const costs = (nextStar as Record<string, unknown> | undefined)?.[`cost${quality}`];
    const [silver = '', stones = ''] = splitPlaces(costs);
    return {
      souls: {
        soulItem: hero.needSoul,
        substituteItem: HeroData.getHeroUseSoul(quality),
        needed: this.atTop ? 0 : HeroData.getHeroSoulNum(hero, nextStar),
      },
      silver,
      stones,
      props: [starRow(hero.star)?.prop ?? '', nextStar?.prop ?? ''],
    };
  }

  protected override drawName(hero: HeroDataClass): void {
    HeroData.getHeroNameCom(hero, this.view.getChild('com_heroname'));
  }

  protected override hasRedDot(hero: HeroDataClass): boolean {
    return HeroData.HeroGetRed(FunctionManageIdx.HERO_ASCEND_STAR, hero);
  }

  override refreshBtnState(): void {
    super.refreshBtnState();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  // Skills that stars open or awaken

  protected override drawSkills(hero: HeroDataClass): void {
    if (learnsByTraining()) {
      this.showJXCombine(hero);
      return;
    }
    this.view.setPage('c_skill', ShownSkills.ALL);
    this.skillUpAry = HeroData.getHeroSkillByStar(hero.id, hero.star);
    this.view.getChild('lst_skill').numItems = hero.FSkId.length + hero.ASkId.length;
  }

  /**
   * Shows the skill that a later star awakens next, beside its awakened form. The page shows no other skills in
   * editions of the game where training unlocks them.
   */
  private showJXCombine(hero: HeroDataClass): void {
    const { view } = this;
    // Skills awaken in their order: the number of awakened ones is the position of the next.
    const place = HeroData.getSkillNumByStar(hero.star);
    const hasNextAwakening = this.canAwaken && place < BATTLE_SKILLS;
    view.setPage('c_skill', hasNextAwakening ? ShownSkills.NEXT_AWAKENING : ShownSkills.NONE);
    if (!hasNextAwakening) return;
    view.getChild('text_title').text = awakeningStage(place, Text.AWAKENING_STAGE);
    const skill = hero.FSkId[place];
    this.showForm(view.getChild('btn_skill'), hero, place, skill);
    this.showForm(view.getChild('btn_newSkill'), hero, place, skill + GameDataConfig.HERO_UP_SKILL);
  }

  /** Shows the present or the awakened form of the hero's skill at the position `place`. A tap describes it. */
  private showForm(slot: SkillSlot, hero: HeroDataClass, place: number, skill: number): void {
    const level = hero.FSkLv[place];
    const shownLevel = level || 1;
    showSkill(slot, skill, shownLevel, level > 0 ? Look.learned : Look.locked);
    slot.getChild('txt_mask').text = HeroData.getSkillMask(place, hero.id, SkillKind.BATTLE);
    press(slot, this, () => this.showSkillDesc(skill, shownLevel, place, ComSlot.SKILL));
  }

  showSkillDesc(skill: number, level: number, index: number, kind: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
      str: [kind, skill, level, 0, index, this.unit.id].join(':'),
    });
  }

  /** The skill at a position of the list, which contains the battle skills and then those for stationed heroes. */
  private skillAt(index: number): { kind: number; id: number; level: number; place: number } {
    const { FSkId, FSkLv, ASkId, ASkLv } = this.unit;
    if (index < BATTLE_SKILLS) return { kind: ComSlot.SKILL, id: FSkId[index], level: FSkLv[index], place: index };
    const place = index - BATTLE_SKILLS;
    return { kind: ComSlot.SKILLS, id: ASkId[place], level: ASkLv[place], place };
  }

  /** Draws a skill. The next one that a star unlocks or awakens says at which star. */
  allSkillRender(index: number, slot: SkillSlot): void {
    const { kind: slotType, id, level, place } = this.skillAt(index);
    const isBattleSkill = index < BATTLE_SKILLS;
    const isUnlocked = level > 0;
    const hasAwakeningNote = isBattleSkill && isUnlocked && this.awakensNext(id);
    const look = hasAwakeningNote ? LOOK_WITH_NOTE : this.lookOf(id, isUnlocked);
    showSkill(slot, id, level, look, slotType);
    slot.getChild('text_tips').text = hasAwakeningNote ? awakeningStage(place, AWAKENS_AT_TEXT) : '';
    slot.getChild('img_mask').visible = slot.getChild('img_lock2').visible = !isUnlocked;
    const skillKind = isBattleSkill ? SkillKind.BATTLE : SkillKind.STATIONED;
    slot.getChild('txt_mask').text = HeroData.getSkillMask(place, this.unit.id, skillKind);
  }

  /** Whether this is the next skill that a star awakens. */
  private awakensNext(skill: number): boolean {
    const isAwakened = skill >= GameDataConfig.HERO_UP_SKILL;
    return this.canAwaken && !isAwakened && this.getSKillRight(skill);
  }

  /** Only the next locked skill shows the star that unlocks it. */
  private lookOf(skill: number, isUnlocked: boolean): Look {
    if (isUnlocked) return Look.learned;
    return this.getSKillRight(skill) ? Look.locked : Look.later;
  }

  /** Whether this skill is the next one that a star opens or awakens. */
  getSKillRight(skill: number): boolean {
    const { FSkId } = this.unit;
    if (!this.canAwaken) return this.skillUpAry.some((entry) => Number(entry.split(':')[2]) === skill);
    return skill === (FSkId.find((id) => id < GameDataConfig.HERO_UP_SKILL) ?? FSkId.at(-1));
  }

  private getClickSkillSlot(index: number): void {
    const { kind, id, level } = this.skillAt(index);
    const { id: heroId } = this.unit;
    const isLocked = level < 1 ? 1 : 0;
    openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, {
      str: [kind, id, level, isLocked, index, heroId].join(':'),
      type: HeroData.getHeroAttributes(heroId) ? SkillOf.OWNED_HERO : SkillOf.OFFERED_HERO,
    });
  }

  openUpSkillPage(): void {
    openPanel(PanelManageIdx.HERO_UP_SKILL_ALL, { id: this.unit.id });
  }

  // Requesting the next star

  protected override isWaiting(hero: HeroDataClass): boolean {
    return this.atTop || Requests.isOpen(Proto.API.ProtoHero_HeroUpStarReq, hero.uid);
  }

  protected override question(missing: number, substitute: string): string {
    return TemplateReader.getLanguageById(Text.USE_STAND_INS, [missing, substitute]);
  }

  protected override send(hero: HeroDataClass): void {
    HeroData.HeroPrePropstar = { ...hero.attributes };
    HeroLogic.sendHeroUpStar(hero.uid, hero.star + 1);
  }
}
