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
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { baseQuality, starRow } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { awakeningStage } from '../shared/awakening';
import { press } from '../shared/press';
import { Look, showSkill, type SkillSlot } from '../shared/skillCell';
import { StarPage, type StarStep } from '../shared/StarPage';

const COMBAT_SKILLS = 4;
const AWAKENS_AT_TEXT = 1106028;
const Block = { none: 0, awakening: 1, all: 3 };

/** Raises the star of a hero. Stars open his skills, and later awaken them. */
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

  protected override stepOf(hero: HeroDataClass): StarStep {
    const next = starRow(hero.star + 1);
    const quality = baseQuality(hero.id);
    const [silver = '', stones = ''] = splitPlaces((next as Record<string, unknown> | undefined)?.[`cost${quality}`]);
    return {
      souls: {
        own: hero.needSoul,
        substitute: HeroData.getHeroUseSoul(quality),
        needed: this.atTop ? 0 : HeroData.getHeroSoulNum(hero, next),
      },
      silver,
      stones,
      props: [starRow(hero.star)?.prop ?? '', next?.prop ?? ''],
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
    if (CharData.isTV()) {
      this.showJXCombine(hero);
      return;
    }
    this.view.setPage('c_skill', Block.all);
    this.skillUpAry = HeroData.getHeroSkillByStar(hero.id, hero.star);
    this.view.getChild('lst_skill').numItems = hero.FSkId.length + hero.ASkId.length;
  }

  /**
   * In some editions of the game, heroes unlock skills by training, not with stars. The star page then only shows the
   * skill that awakens next.
   */
  private showJXCombine(hero: HeroDataClass): void {
    const { view } = this;
    const index = HeroData.getSkillNumByStar(hero.star);
    const shown = this.canAwaken && index < COMBAT_SKILLS;
    view.setPage('c_skill', shown ? Block.awakening : Block.none);
    if (!shown) return;
    const level = hero.FSkLv[index];
    view.getChild('text_title').text = awakeningStage(index, Text.AWAKENING_STAGE);
    for (const [name, skill] of [
      ['btn_skill', hero.FSkId[index]],
      ['btn_newSkill', hero.FSkId[index] + GameDataConfig.HERO_UP_SKILL],
    ] as const) {
      const slot = view.getChild(name);
      showSkill(slot, skill, level || 1, level > 0 ? Look.learned : Look.locked);
      slot.getChild('txt_mask').text = HeroData.getSkillMask(index, hero.id, 0);
      press(slot, this, () => this.showSkillDesc(skill, level || 1, index, ComSlot.SKILL));
    }
  }

  showSkillDesc(skill: number, level: number, index: number, kind: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
      str: [kind, skill, level, 0, index, this.unit.id].join(':'),
    });
  }

  private skillAt(index: number): { kind: number; id: number; level: number; place: number } {
    const { FSkId, FSkLv, ASkId, ASkLv } = this.unit;
    if (index < COMBAT_SKILLS) return { kind: ComSlot.SKILL, id: FSkId[index], level: FSkLv[index], place: index };
    const place = index - COMBAT_SKILLS;
    return { kind: ComSlot.SKILLS, id: ASkId[place], level: ASkLv[place], place };
  }

  allSkillRender(index: number, slot: SkillSlot): void {
    const { kind, id, level, place } = this.skillAt(index);
    const isCombatSkill = index < COMBAT_SKILLS;
    const next = this.getSKillRight(id);
    const awakensNext = isCombatSkill && level > 0 && id < GameDataConfig.HERO_UP_SKILL && this.canAwaken && next;
    showSkill(
      slot,
      id,
      level,
      level > 0 && !awakensNext ? Look.learned : level <= 0 && next ? Look.locked : Look.later,
      kind,
    );
    slot.getChild('img_mask').visible = slot.getChild('img_lock2').visible = level <= 0;
    slot.getChild('txt_mask').text = HeroData.getSkillMask(place, this.unit.id, isCombatSkill ? 0 : 1);
    slot.getChild('text_tips').text = awakensNext ? awakeningStage(place, AWAKENS_AT_TEXT) : '';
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
    openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, {
      str: [kind, id, level, level < 1 ? 1 : 0, index, heroId].join(':'),
      type: HeroData.getHeroAttributes(heroId) ? 0 : 1,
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
