import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { PointerInfo } from '../../../engine/Input';
import { timer } from '../../../engine/Timers';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiGraph } from '../../../engine/ui/UiGraph';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ItemViewInfoPopup } from '../../../ui/widgets/ItemViewInfoPopup';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { Celebration } from '../shared/Celebration';
import { press } from '../shared/press';
import { StarBurst } from '../../../ui/widgets/StarBurst';
import { factorOf } from '../shared/support';
import { conditions, showCondition } from '../shared/troopConditions';
import { showSkillGrade } from '../shared/troopSkills';
import type { HeroTrainUpgradeData } from './HeroTrainUpgradeData';

const STAR_UP_TEXT = 202016;
const AWAKENING_TEXT = 202021;
const STARS_TO_SUPPORT_TEXT = 212064;
const STAR_FLASH_MS = 1700;
const STAR_SHOWN_MS = 1991;
const STAR_SOUND = 135;
const FULL_MATCH = 100;
const Skills = { opened: 0, none: 1, awakened: 2 };
const Support = { none: 0, later: 1, open: 2 };
const OPENINGS = { [Skills.opened]: 'ani_up', [Skills.none]: 'ani_up2', [Skills.awakened]: 'ani_up_change' } as const;

type SkillSlot = UiOf<'Common/skill_slot'>;
type Place = '' | '1' | '4';

/** Window that opens when a hero has reached a higher training rank, or when a hero or troop type has gained a star. */
export class HeroTrainUpgrade extends Celebration<'Hero3/com_upgrade_new'> {
  private readonly newStarBurst = new StarBurst('ani_star_new', 6);
  private readonly starBurst = new StarBurst('ani_star');

  constructor() {
    super('Hero3/com_upgrade_new');
    this.view.getChild('lod_point2').onClick(this, this.onTutorialTap);
  }

  override onDisplay(record: HeroTrainUpgradeData): boolean {
    super.onDisplay(record);
    this.init(record);
    return true;
  }

  /** Redraws the gains, because the hero's new attributes may arrive after the reply that opened this window. */
  protected override belongingsChanged(): void {
    const { id, datatype } = this.m_PanelData as HeroTrainUpgradeData;
    const hero = datatype ? undefined : HeroData.getHeroById(id);
    if (hero) this.showGains(HeroData.HeroPrePropstar, hero.attributes);
  }

  /** If the tutorial asks the player for this tap, the window closes even during the opening animation. */
  private onTutorialTap(event: PointerInfo): void {
    const area: UiGraph & { TrainClose?: boolean } = this.view.getChild('lod_point2');
    if (area.TrainClose && SysGameConfig.GUIDE_ONGOING) {
      event.stop();
      this.onTap();
    }
    area.TrainClose = false;
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }

  override onHide(): void {
    super.onHide();
    this.newStarBurst.hide();
    this.starBurst.hide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP);
    GameEventManager.event(GameEventType.EVENT_SHOW_ACHIEVE);
  }

  private init(record: HeroTrainUpgradeData): void {
    const { view } = this;
    const { openType, skillID, skillSID, skillup } = record;
    const skills = skillup ? Skills.awakened : skillID || skillSID ? Skills.opened : Skills.none;
    view.setPage('c_up', openType);
    view.setPage('c_skill', skills);
    view.setPage('c_num', skillID && skillSID ? 1 : 0);
    view.setPage('c_open', Support.none);
    this.celebrate(view.getTransition(OPENINGS[skills]), view.getChild('ani_flash'));
    if (openType === 0) this.showRanks(record);
    else this.showStars(record);
    this.showGains(record.datatype ? CampData.inst.campOldProp : HeroData.HeroPrePropstar, record.attributes);
    if (skills === Skills.awakened) this.showAwakened(record);
    else if (skillID && skillSID) {
      this.showSkill('4', ComSlot.SKILL, skillID);
      this.showSkill('1', ComSlot.SKILLS, skillSID);
    } else if (skillID) this.showSkill('', record.datatype ? ComSlot.A_SKILLS : ComSlot.SKILL, skillID);
    else if (skillSID) this.showSkill('', ComSlot.SKILLS, skillSID);
    if (record.datatype && openType === 1) this.showSupport(record);
  }

  private setTitles(text: TextId): void {
    this.view.getChild('text_title').text = this.view.getChild('text_title1').text =
      TemplateReader.getLanguageById(text);
  }

  private showRanks({ id, lv, name, potential, rank }: HeroTrainUpgradeData): void {
    this.setTitles(Text.TRAINING_RANK_UP);
    for (const [child, reached] of [
      ['btn_heroHead1', rank - 1],
      ['btn_heroHead2', rank],
    ] as const) {
      ComSlot.createEx(this.view.getChild(child), { type: ComSlot.HERO, itemID: id, itemValue: lv, potential })
        ?.setName(ComFunConfig.withRank(name, reached))
        .setShowName(true);
    }
  }

  private showStars({ id, lv, star, datatype, potential }: HeroTrainUpgradeData): void {
    const { view } = this;
    this.setTitles(star > GameDataConfig.HERO_WITHOUT_UPSKILL ? AWAKENING_TEXT : STAR_UP_TEXT);
    const type = datatype ? ComSlot.ARMY : ComSlot.HERO;
    const quality = potential || (datatype ? (CampData.inst.getCamp(id)?.quality ?? 0) : 0);
    const [, after] = (['btn_heroHead3', 'btn_heroHead4'] as const).map((child) =>
      ComSlot.createEx(view.getChild(child), { type, itemID: id, itemValue: lv, star: star - 1, potential: quality }),
    );
    const place = view.getChild('btn_heroHead4').getChild('com_aniStar');
    place.setPage('c_star', star);
    timer.once(STAR_FLASH_MS, this, () => this.newStarBurst.play(place, place.getChild('img_1')));
    timer.once(STAR_SHOWN_MS, this, () => {
      after?.setStar(star);
      this.starBurst.play(place, place.getChild('img_2'));
      QF_SoundManager.playOtherSound(STAR_SOUND);
    });
  }

  private showGains(before: Record<string, number>, now: Record<string, number>): void {
    const hasChanged = Object.keys(now).some((key) => now[key] !== before[key]);
    for (const [child, key] of [
      ['text_Ngongji1', 'atk'],
      ['text_Nfangyu1', 'def'],
      ['text_Nbingli1', 'maxhp'],
    ] as const) {
      const gain = Math.round((now[key] ?? 0) - (before[key] ?? 0));
      this.view.getChild(child).text = hasChanged ? `+${gain}` : '';
    }
  }

  // Unlocked and awakened skills

  private showSkill(place: Place, kind: number, id: number): void {
    const { view } = this;
    const slot = view.getChild(`com_skill${place}`);
    ComSlot.setComSlot(slot, `${kind}:${id}:0`).setOnClick(false);
    slot.setPage('c_lv', 1);
    const troops = kind === ComSlot.A_SKILLS;
    const table = troops
      ? TemplateReader.ARMYSKILL
      : kind === ComSlot.SKILLS
        ? TemplateReader.SKILLS
        : TemplateReader.SKILL;
    if (troops) showSkillGrade(slot.getChild('text_quality'), id);
    else slot.getChild('text_quality').text = '';
    view.getChild(`text_skillname${place}`).text = TemplateReader.getTemplateById(table, id)?.name ?? '';
    view.getChild(`text_skilldesc${place}`).text = troops
      ? CampData.inst.getactParam(id)
      : kind === ComSlot.SKILLS
        ? HeroData.getSkillSDesc(id, 1)
        : HeroData.getSkillDesc(id, 1);
  }

  private showAwakened({ id: unit, datatype, skillID, skillup }: HeroTrainUpgradeData): void {
    const kind = datatype ? ComSlot.A_SKILLS : ComSlot.SKILL;
    const former = datatype ? skillID : skillup - GameDataConfig.HERO_UP_SKILL;
    for (const [child, skill] of [
      ['com_skill_L', former],
      ['com_skill_R', skillup],
    ] as const) {
      const slot: SkillSlot = this.view.getChild(child);
      const entry = `${kind}:${skill}:1`;
      ComSlot.setComSlot(slot, entry).setOnClick(false);
      slot.setPage('c_lv', 1);
      slot.setPage('c_name', 1);
      slot.getChild('text_quality').text = '';
      press(slot, this, (event: PointerInfo) => {
        event.stop();
        const shown = Callback.of(null, (panel: ItemViewInfoPopup | null) => panel?.isShowTouMing());
        openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${entry}:0:0:${unit}:1` }, shown);
      });
    }
  }

  // Support by the hero who leads the troops

  private showSupport({ id, star }: HeroTrainUpgradeData): void {
    const { view } = this;
    const missing = CampData.JCStar - star;
    const armyData = CampData.inst.getCamp(id);
    if (!armyData || missing < 0 || !FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP)) return;
    view.setPage('c_open', missing ? Support.later : Support.open);
    view.getChild('text_open_addition').text = TemplateReader.getLanguageById(STARS_TO_SUPPORT_TEXT, missing);
    if (!missing) this.refreshJC(armyData);
  }

  /** Shows the conditions that a hero should meet to lead the troops. */
  private refreshJC(armyData: ArmyClassData): void {
    const { view } = this;
    const count = conditions(armyData).length;
    for (const [index, child] of (['btn_item1', 'btn_item2', 'btn_item3', 'btn_item4'] as const).entries()) {
      const button = view.getChild(child);
      button.visible = index < count;
      if (index >= count) continue;
      showCondition(button, armyData, index);
      press(button, this, (event: PointerInfo) => {
        event.stop();
        openPanel(PanelManageIdx.CAMP_SUP_TIPS, {
          talentRoot: index + 1,
          armyData,
          pipeiNum: FULL_MATCH,
          star: 0,
          addPerQua: factorOf(armyData),
        });
      });
    }
  }
}
