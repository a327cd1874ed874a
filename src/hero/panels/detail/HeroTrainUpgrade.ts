import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { ManageBasis } from '../../../core/ManageBasis';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import type { PointerInfo } from '../../../engine/Input';
import { timer } from '../../../engine/Timers';
import type { UiGraph } from '../../../engine/ui/UiGraph';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { Celebration } from '../shared/Celebration';
import { StarBurst } from '../../../ui/widgets/StarBurst';
import type { HeroTrainUpgradeData } from './HeroTrainUpgradeData';
import { hideSupport, showSupportByLeader } from './leaderSupport';
import { showAwakened, showUnlockedSkills } from './upgradedSkills';

const STAR_UP_TEXT = 202016;
const AWAKENING_TEXT = 202021;
/** Milliseconds from the opening of the window until a flash announces the new star, and until the star appears. */
const STAR_FLASH_MS = 1700;
const STAR_SHOWN_MS = 1991;
const STAR_SOUND = 135;

/** Values of `openType`, and pages of "c_up". */
enum Upgrade {
  TRAINING_RANK,
  STAR,
}
/** How the upgrade has changed the skills; also the pages of "c_skill". */
enum Skills {
  OPENED,
  NONE,
  AWAKENED,
}
/** The opening animation of the window. */
const OPENING_ANIMATIONS = {
  [Skills.OPENED]: 'ani_up',
  [Skills.NONE]: 'ani_up2',
  [Skills.AWAKENED]: 'ani_up_change',
} as const;

/**
 * Window that opens when a hero has reached a higher training rank, or when a hero or troop type has gained a star.
 * `init` shows the unit before and after the upgrade, what its attributes have gained, and the skills that the upgrade
 * has opened or awakened. An awakened skill is a stronger form of a skill.
 */
export class HeroTrainUpgrade extends Celebration<'Hero3/com_upgrade_new'> {
  /** Effects over the new star: the first one plays before the picture gets the star, the second one with it. */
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

  /** Shows the hero or troop type before and after the upgrade, the gained attributes, and new or awakened skills. */
  private init(record: HeroTrainUpgradeData): void {
    const { view } = this;
    const { openType: upgrade, datatype: isTroop, skillID, skillSID } = record;
    const skillChange = changedSkills(record);
    const hasTwoNewSkills = !!skillID && !!skillSID;
    view.setPage('c_up', upgrade);
    view.setPage('c_skill', skillChange);
    view.setPage('c_num', hasTwoNewSkills);
    // Only troops with a new star show their support, see below.
    hideSupport(view);
    const msUntilStar = upgrade === Upgrade.STAR ? STAR_SHOWN_MS : 0;
    // Plays the opening animation. Taps do nothing until its end, or until the new star has appeared.
    this.celebrate(view.getTransition(OPENING_ANIMATIONS[skillChange]), view.getChild('ani_flash'), msUntilStar);

    if (upgrade === Upgrade.TRAINING_RANK) this.showRanks(record);
    else this.showStars(record);
    // Both have the attributes from before the upgrade.
    const attributesBefore = isTroop ? CampData.inst.campOldProp : HeroData.HeroPrePropstar;
    this.showGains(attributesBefore, record.attributes);
    if (skillChange === Skills.AWAKENED) showAwakened(view, record);
    else showUnlockedSkills(view, record);
    if (isTroop && upgrade === Upgrade.STAR) showSupportByLeader(view, record);
  }

  private setTitles(text: TextId): void {
    this.view.getChild('text_title').text = this.view.getChild('text_title1').text =
      TemplateReader.getLanguageById(text);
  }

  /** Shows the hero's portrait twice: with his previous and with his new training rank. */
  private showRanks({ id, lv, name, potential, rank }: HeroTrainUpgradeData): void {
    this.setTitles(Text.TRAINING_RANK_UP);
    for (const [child, shownRank] of [
      ['btn_heroHead1', rank - 1],
      ['btn_heroHead2', rank],
    ] as const) {
      ComSlot.createEx(this.view.getChild(child), { type: ComSlot.HERO, itemID: id, itemValue: lv, potential })
        ?.setName(ComFunConfig.withRank(name, shownRank))
        .setShowName(true);
    }
  }

  /** Shows the unit twice with its previous star. After a flash, the second picture gets the new star. */
  private showStars({ id, lv, star, datatype: isTroop, potential }: HeroTrainUpgradeData): void {
    const { view } = this;
    const isAwakeningStar = star > GameDataConfig.HERO_WITHOUT_UPSKILL;
    this.setTitles(isAwakeningStar ? AWAKENING_TEXT : STAR_UP_TEXT);
    const type = isTroop ? ComSlot.ARMY : ComSlot.HERO;
    // The record contains the quality of a hero, but not that of a troop type.
    const quality = potential || (isTroop ? (CampData.inst.getCamp(id)?.quality ?? 0) : 0);
    const unitBefore = { type, itemID: id, itemValue: lv, star: star - 1, potential: quality };
    ComSlot.createEx(view.getChild('btn_heroHead3'), unitBefore);
    const secondPicture = ComSlot.createEx(view.getChild('btn_heroHead4'), unitBefore);

    // The two effects play at the place of the new star, which the page selects.
    const stars = view.getChild('btn_heroHead4').getChild('com_aniStar');
    stars.setPage('c_star', star);
    timer.once(STAR_FLASH_MS, this, () => this.newStarBurst.play(stars, stars.getChild('img_1')));
    timer.once(STAR_SHOWN_MS, this, () => {
      secondPicture?.setStar(star);
      this.starBurst.play(stars, stars.getChild('img_2'));
      QF_SoundManager.playOtherSound(STAR_SOUND);
    });
  }

  /** Shows by how much attack, defence and health have risen. */
  private showGains(before: Record<string, number>, now: Record<string, number>): void {
    // False until the new attributes have arrived. `belongingsChanged` then calls this function again.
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

  /** Redraws the gains, because the hero's new attributes may arrive after the reply that opened this window. */
  protected override belongingsChanged(): void {
    const { id, datatype: isTroop } = this.m_PanelData as HeroTrainUpgradeData;
    const hero = isTroop ? undefined : HeroData.getHeroById(id);
    if (hero) this.showGains(HeroData.HeroPrePropstar, hero.attributes);
  }

  // Closing the window

  /** If the tutorial asks the player for this tap, the window closes even during the opening animation. */
  private onTutorialTap(event: PointerInfo): void {
    // The tutorial sets `TrainClose` on the area that it points at.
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
}

function changedSkills({ skillID, skillSID, skillup }: HeroTrainUpgradeData): Skills {
  if (skillup) return Skills.AWAKENED;
  return skillID || skillSID ? Skills.OPENED : Skills.NONE;
}
