import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { num } from '../../../core/num';
import { splitList } from '../../../core/splitList';
import { Setting } from '../../../core/settings';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroDetailInfos, type HeroShareUIData, isOtherPlayersHero } from './detailRecords';
import { HeroDetailPropSimple } from './HeroDetailPropSimple';
import { HeroDetailsProp } from './HeroDetailsProp';
import { HeroDtailsFate } from './HeroDtailsFate';
import { SoulOffers } from './SoulOffers';
import { SoulSources } from './SoulSources';

/** Fixed power that is shown for heroes whom the player does not own, because their real power is unknown. */
const UNKNOWN_POWER = 2222;
const FIRST_PAGE = 0;

/** Rows of the list in the first tab, from the top. */
enum Section {
  SKILLS,
  FATES,
  ATTRIBUTES,
}
const SECTIONS = 3;

/**
 * Details of one hero. The first tab lists three sections: his skills, his fates (bonds with other heroes) and his
 * attributes. The second tab lists where to get his souls (items that raise his star). An activity can also open this
 * window to sell his souls: `SoulOffers` then shows them beside his picture.
 */
export class HeroShareUI extends QF_Window<'Hero3/HeroViewInfoPopup'> {
  private readonly skills = new HeroDetailsProp();
  private readonly fates = new HeroDtailsFate();
  private readonly attributes = new HeroDetailPropSimple();
  /** Settings of the sections below the skills, each as "id:game feature that unlocks the section:title". */
  private readonly sectionSettings = splitList(TemplateReader.getGameConfig(Setting.HERO_SECTIONS));
  private readonly sources = new SoulSources(this.view, () => this.closeInterface());
  private readonly soulOffers = new SoulOffers(this.view);

  // Set each time the window opens.
  private record!: HeroShareUIData;
  /** The shown hero if he belongs to the player; else null. */
  private ownHero: HeroDataClass | null = null;
  /** Level of the player to whom the hero belongs. */
  private palyerLv = 0;

  constructor() {
    super('Hero3/HeroViewInfoPopup');
    this.view.getChild('list_info').setRenderer(this, this.drawSection);
  }

  /**
   * Shows another player's hero, or a hero as the player owns him. With `isMax`, shows how the hero is at the highest
   * level.
   */
  override onDisplay(record: HeroShareUIData): boolean {
    const isOfOtherPlayer = isOtherPlayersHero(record);
    const heroID = Number(isOfOtherPlayer ? record.heroData?.defId : record.id);
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroID);
    if (!row) return false;
    super.onDisplay(record);
    this.record = record;
    this.palyerLv = isOfOtherPlayer ? record.playerlv : CharData.lv;
    const showsOwnHero = !isOfOtherPlayer && !record.isMax;
    this.ownHero = showsOwnHero ? HeroData.getHeroAttributes(heroID) : null;

    // The player may have left the window on the second tab, with the sources: shows the first one.
    for (const controller of ['c_tab', 'state', 'c_show'] as const) this.view.setPage(controller, FIRST_PAGE);
    this.sources.changeTAb();
    this.sources.needSoul = (this.ownHero ?? row).needSoul;

    const power = isOfOtherPlayer ? num(record.heroData!.power) : (this.ownHero?.strength ?? UNKNOWN_POWER);
    const powerLabel = this.view.getChild('com_power');
    powerLabel.visible = !record.isMax;
    powerLabel.getChild('text_power').text = ComFunConfig.frameValue2(power);
    this.setTitle({ strTitle: row.name });
    this.view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row.potential);
    this.soulOffers.show(record);
    // Must follow `soulOffers.show`, which leaves less room for the animated hero if the window sells souls.
    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_spine'), null, heroID);
    this.view.getChild('list_info').numItems = SECTIONS;
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.drawOffers);
    return true;
  }

  /** Draws a row of the list: the hero's skills, fates or attributes. */
  private drawSection(section: Section, row: UiComponent): void {
    // The settings do not contain the skills, so the fates have the first one.
    const [fateSetting = ''] = this.sectionSettings;
    const [, fateFeature, fateTitle] = fateSetting.split(':').map(Number);
    const isLocked = section === Section.FATES && FunctionManage.inst.getOpenLV(fateFeature) > this.palyerLv;
    row.visible = !isLocked;
    if (isLocked) {
      row.height = 0;
      return;
    }

    const page = [this.skills, this.fates, this.attributes][section];
    // The list draws its rows repeatedly: removes the listeners that the page has had so far.
    page.onHide();
    row.addChild(page);
    page.setXY(0, 0);
    switch (section) {
      case Section.SKILLS:
        this.skills.onDisplay(this.record);
        break;
      case Section.FATES:
        this.fates.m_comBase.getChild('text_title').text = TemplateReader.getLanguageById(fateTitle as TextId);
        this.fates.onDisplay(this.record);
        break;
      case Section.ATTRIBUTES: {
        // A hero of another player, or one as he is at the highest level, is made from the record.
        const { shareType, isMax, id, heroData = null, PropKey = null, InterPropKey = null } = this.record;
        const hero =
          this.ownHero ?? HeroData.inst.getHeroDataByType(shareType, isMax, id, heroData, PropKey, InterPropKey);
        this.attributes.onDisplay(new HeroDetailInfos(hero, Section.ATTRIBUTES, this.sectionSettings));
      }
    }
    row.setSize(page.view.width, page.view.height);
  }

  // While the window is open

  /** Called when the player's items have changed. */
  protected override belongingsChanged(): void {
    this.drawOffers();
  }

  private drawOffers(): void {
    this.soulOffers.draw();
  }

  override onHide(): void {
    super.onHide();
    this.sources.changeTAb();
  }
}
