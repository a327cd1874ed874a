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

enum Section {
  SKILLS,
  FATES,
  ATTRIBUTES,
}
const SECTIONS = 3;

type SectionPage = HeroDetailsProp | HeroDtailsFate | HeroDetailPropSimple;

/**
 * Details of one hero, and where to get his souls (items that raise his star). An activity can also sell his souls
 * here.
 *
 * The list has a row for each `Section`: skills, bonds with other heroes, and attributes. `drawSection` puts the page
 * of a section into its row.
 */
export class HeroShareUI extends QF_Window<'Hero3/HeroViewInfoPopup'> {
  /** Settings, each as "id:game feature that unlocks a section:title". */
  private readonly sections = splitList(TemplateReader.getGameConfig(Setting.HERO_SECTIONS));
  private readonly soulOffers = new SoulOffers(this.view);
  private readonly pages = new Map<Section, SectionPage>();
  private readonly sources = new SoulSources(this.view, () => this.closeInterface());
  private record!: HeroShareUIData;
  /** The player's own hero if he is the one that is shown; else null. */
  private ownHero: HeroDataClass | null = null;
  /** Level of the player to whom the hero belongs. */
  private palyerLv = 0;

  constructor() {
    super('Hero3/HeroViewInfoPopup');
    const { view } = this;
    view.getChild('list_info').setRenderer(this, this.drawSection);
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
    this.hideSources();
    this.sources.needSoul = (this.ownHero ?? row).needSoul;
    this.showPower();
    this.setTitle({ strTitle: row.name });
    this.view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row.potential);
    // The player may have left the window on another tab.
    for (const controller of ['c_tab', 'state', 'c_show'] as const) this.view.setPage(controller, FIRST_PAGE);
    this.soulOffers.show(record);
    // Must follow `soulOffers.show`, which leaves less room for the animated hero if the window sells souls.
    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_spine'), null, heroID);
    this.view.getChild('list_info').numItems = SECTIONS;
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.drawOffers);
    return true;
  }

  /** Hides the second tab, which lists where to get the hero's souls. */
  private hideSources(): void {
    this.sources.changeTAb();
  }

  private showPower(): void {
    const { isMax, shareType, heroData } = this.record;
    const power = shareType ? (this.ownHero?.strength ?? UNKNOWN_POWER) : num(heroData!.power);
    const label = this.view.getChild('com_power');
    label.visible = !isMax;
    label.getChild('text_power').text = ComFunConfig.frameValue2(power);
  }

  protected override belongingsChanged(): void {
    this.drawOffers();
  }

  override onHide(): void {
    super.onHide();
    this.hideSources();
  }

  private drawOffers(): void {
    this.soulOffers.draw();
  }

  /** Draws the hero's skills, bonds or attributes. Bonds are hidden until the player's level unlocks them. */
  private drawSection(section: Section, row: UiComponent): void {
    const { feature: fateFeature, title: fateTitle } = this.fateSection;
    const isUnlocked = section !== Section.FATES || FunctionManage.inst.getOpenLV(fateFeature) <= this.palyerLv;
    row.visible = isUnlocked;
    if (!isUnlocked) {
      row.height = 0;
      return;
    }

    const page = this.pageOf(section);
    // The list draws its rows repeatedly: removes the listeners that the page has had so far.
    page.onHide();
    row.addChild(page);
    page.setXY(0, 0);
    if (page instanceof HeroDetailPropSimple) {
      const { shareType, isMax, id, heroData = null, PropKey = null, InterPropKey = null } = this.record;
      const hero =
        this.ownHero ?? HeroData.inst.getHeroDataByType(shareType, isMax, id, heroData, PropKey, InterPropKey);
      page.onDisplay(new HeroDetailInfos(hero, Section.ATTRIBUTES, this.sections));
    } else {
      if (page instanceof HeroDtailsFate)
        page.m_comBase.getChild('text_title').text = TemplateReader.getLanguageById(fateTitle);
      page.onDisplay(this.record);
    }
    row.setSize(page.view.width, page.view.height);
  }

  /** The game feature that unlocks the section with the bonds, and the title of this section. */
  private get fateSection(): { feature: number; title: TextId } {
    // "id:game feature:title". The first setting belongs to the bonds.
    const [, feature, title] = (this.sections[0] ?? '').split(':').map(Number);
    return { feature, title: title as TextId };
  }

  private pageOf(section: Section): SectionPage {
    const page = this.pages.get(section) ?? createPage(section);
    this.pages.set(section, page);
    return page;
  }
}

function createPage(section: Section): SectionPage {
  if (section === Section.SKILLS) return new HeroDetailsProp();
  return section === Section.FATES ? new HeroDtailsFate() : new HeroDetailPropSimple();
}
