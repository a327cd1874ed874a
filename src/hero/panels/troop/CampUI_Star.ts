import { explain } from '../../../core/explain';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { StarPage, type StarStep } from '../shared/StarPage';
import { LevelBadge, Look } from '../shared/skillCell';
import { awakenedSkill, skillBase, nextAwakeningStar } from '../shared/troopSkills';

const { ARMY_SOUL, ARMY_USESOUL, ARMY_LENGEDSOUL, ARMY_GODSOUL } = GameDataConfig;
const HIGHEST_TEXT = 202010;
const USE_SUBSTITUTES_TEXT = 204023;
const HELP_TEXT = 9900220;

/** Pages of the controller "c_skill": what the next stars do for the skills of a troop type. */
enum SkillBlock {
  NOTHING,
  AWAKEN_SKILL,
  OPEN_SLOT,
}

/**
 * Id of the item that can replace the souls of every troop type of a quality; 0 for none. Three items serve one quality
 * each, and `ARMY_SOUL` serves a quality and all lower ones.
 */
function troopSubstitute(quality: number): number {
  const qualityOf = (item: number) => Number(TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.data);
  const exactItem = [ARMY_GODSOUL, ARMY_LENGEDSOUL, ARMY_USESOUL].find((item) => qualityOf(item) === quality);
  return exactItem ?? (quality <= qualityOf(ARMY_SOUL) ? ARMY_SOUL : 0);
}

/** Table row of a star. After the highest star, returns its row again. */
function starRow(star: number): Record<string, unknown> | undefined {
  return TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, Math.min(star, GameDataConfig.HERO_STAR));
}

/** Raises the star of a troop type. Stars open slots for its skills, and later awaken the skills. */
export class CampUI_Star extends StarPage<ArmyClassData, 'Hero3/HeroInfoUI_ArmyStar'> {
  constructor() {
    super('Hero3/HeroInfoUI_ArmyStar', ['silver', 'stones', 'souls']);
    this.name = 'CampUI_Star';
    const help = this.view.getChild('brtn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  /** Costs and attributes of the next star. The columns `cost2` to `cost6` have the costs for each quality. */
  protected override stepOf(troop: ArmyClassData): StarStep {
    const nextStar = starRow(troop.star + 1);
    const [silver = '', stones = ''] = splitPlaces(nextStar?.[`cost${troop.quality}`]);
    return {
      souls: {
        soulItem: Number(troop.armyData.needSoul),
        // An item that suits all troop types of this quality can replace their own souls.
        substituteItem: troopSubstitute(troop.quality),
        needed: this.atTop ? 0 : CampData.inst.getNumByStar(troop.star, troop),
      },
      silver,
      stones,
      props: [String(starRow(troop.star)?.prop ?? ''), String(nextStar?.prop ?? '')],
    };
  }

  protected override drawName(troop: ArmyClassData): void {
    CampData.inst.getHeroNameCom(troop, this.view.getChild('com_heroname'));
  }

  protected override hasRedDot(troop: ArmyClassData): boolean {
    return CampData.inst.isCanUpStar(troop);
  }

  /** Shows the skill that a later star awakens. Below the awakening stars, shows the star that opens the next slot. */
  protected override drawSkills(troop: ArmyClassData): void {
    if (this.atTop) this.view.setPage('c_skill', SkillBlock.NOTHING);
    else if (this.canAwaken) this.showNextAwakening(troop);
    else this.showNextSlot(troop);
  }

  private showNextAwakening(troop: ArmyClassData): void {
    const awakeningSlot = CampData.inst.getNextJXSite(troop.star);
    const hasAwakening = awakeningSlot !== -1;
    this.view.setPage('c_skill', hasAwakening ? SkillBlock.AWAKEN_SKILL : SkillBlock.NOTHING);
    if (hasAwakening) this.showJX(troop, awakeningSlot);
  }

  private showNextSlot(troop: ArmyClassData): void {
    const openingStar = CampData.inst.getNextStar(troop.star);
    const hasNextSlot = openingStar > 0;
    const emptySlot = this.view.getChild('btn_skill_unlock');
    this.view.setPage('c_skill', hasNextSlot ? SkillBlock.OPEN_SLOT : SkillBlock.NOTHING);
    emptySlot.setPage('c_active', Look.empty);
    emptySlot.getChild('txt_mask').text = TemplateReader.getLanguageById(Text.OPENS_AT_STAR, openingStar);
  }

  /** Shows the skill that awakens next, in its forms before and after the awakening. */
  private showJX(troop: ArmyClassData, slot: number): void {
    const { view } = this;
    const [, ...skillsWithoutNormalAttack] = troop.skills;
    const skill = skillsWithoutNormalAttack[slot] ?? 0;
    // The first star after the ordinary ones is stage 1.
    const stage = nextAwakeningStar(troop.star) - GameDataConfig.HERO_WITHOUT_UPSKILL;
    view.getChild('text_title').text = TemplateReader.getLanguageById(Text.AWAKENING_STAGE, stage);
    this.showSkillIn('btn_skill', skill);
    // Both forms of a skill have the same base, from which `awakenedSkill` makes the new id.
    this.showSkillIn('btn_newSkill', awakenedSkill(skillBase(skill)));
  }

  /** Shows a skill without its level. A tap explains the skill. */
  private showSkillIn(slotName: 'btn_skill' | 'btn_newSkill', skill: number): void {
    const slot = this.view.getChild(slotName);
    slot.setPage('c_lv', LevelBadge.HIDDEN);
    ComSlot.setComSlot(slot, `${ComSlot.A_SKILLS}:${skill}:1`).setOnClick(true);
  }

  // Requesting the next star

  override UpStar(): void {
    if (this.atTop) prompt(HIGHEST_TEXT);
    super.UpStar();
  }

  protected override isWaiting(): boolean {
    return this.atTop || Requests.isOpen(Proto.API.ProtoBarracks_BarracksUpgradeSoldierStarReq);
  }

  protected override question(_missing: number, substituteName: string): string {
    return TemplateReader.getLanguageById(USE_SUBSTITUTES_TEXT, substituteName);
  }

  protected override send(troop: ArmyClassData): void {
    CampLogic.sendBarracksUpgradeSoldierStar(troop.id);
  }
}
