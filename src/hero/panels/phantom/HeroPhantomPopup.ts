import { explain } from '../../../core/explain';
import { BattleConfig } from '../../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { formationAt } from '../../../ui/widgets/teamLook';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { phantomFigure } from '../../wornCards';
import { type Card, entryOf, nameSkin, skillText, skinOf, uidOf, CardCell, BATTLE_SKILL } from './cards';
import { cardAt, nameByUid, sortedFor, canWear, type Wearer, wearerByUid, cardsWornBy } from './wearers';
import { attributeLines, showAttributes } from '../shared/attributeLines';
import type { HeroPhantomPopupParam } from './phantomRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { LevelBadge } from '../shared/skillCell';
import { SkinKind } from '../../../core/SkinKind';

const { API } = Proto;

const WORN_BY_TEXT = 212130;
const SAME_SKIN_TEXT = 212131;
const TAKE_TEXT = 212132;
const EXCHANGE_TEXT = 212133;
/** Job tabs. Their numbers are the jobs, except 6 for all cards. */
const ALL_JOBS = 6;
const NO_JOB = 0;
const JOBS = [1, 2, 3, 4, 5] as const;
/** Pages of the controller `c_tab` of a row. */
const CARD_PAGE = 0;
const NO_CARD_PAGE = 6;
/** Returns the cards of all jobs from `getPhantomCardsByJob`. */
const ANY_JOB = -1;
/** Distances between the soldiers in the preview of the appearance. */
const ROW_DISTANCE = 70;
const SOLDIER_DISTANCE = 50;
const HERO_SCALE = 1.2;

/**
 * Whether the wearer can use the chosen card, and who wears it now. The values are also the page numbers of the UI
 * controller "c_state".
 */
enum State {
  free,
  /** In the slot for which the player chooses a card. */
  inThisSlot,
  /** Worn by another hero or troop type. */
  ofOtherUnit,
  unsuitable,
  /** The card is in another slot of the same hero or troop type. */
  inOtherSlot,
}

/** Values of `isPhantomBody` in the requests that change what a slot contains. */
enum Change {
  TAKE_OFF,
  WEAR,
}

/**
 * Chooses the phantom card for one slot of a hero or a troop type. `draw` lists the cards, `choose` shows what one of
 * them gives, and `wear` puts it into the slot.
 */
export class HeroPhantomPopup extends QF_Window<'Hero3/win_phantom_list'> {
  private wearer!: Wearer;
  /** Number of the slot for which the player chooses a card, from 1. */
  private slot = 1;
  private job = ALL_JOBS;
  /** The listed cards. The first row of the list means "no card", so the card at index 0 is in the second row. */
  private cards: Card[] = [];
  private chosenUid = 0;
  /** Ids of the shown animations as "hero:troops". */
  private shownFigures = '';

  constructor() {
    super('Hero3/win_phantom_list');
    const { view } = this;
    view.getChild('btn_help').onClick(this, () => explain(Text.PHANTOM_HELP, view.getChild('btn_help')));
    view.getChild('btn_joball').onClick(this, this.showJob, [ALL_JOBS]);
    view.getChild('btn_job0').onClick(this, this.showJob, [NO_JOB]);
    for (const job of JOBS) {
      const tab = view.getChild(`btn_job${job}`);
      tab.title = HeroData.getJobName(job);
      tab.onClick(this, this.showJob, [job]);
    }
    view.getChild('btn_on').onClick(this, this.wear);
    view.getChild('btn_removing').onClick(this, () => this.state === State.inThisSlot && this.send(Change.TAKE_OFF));
    const list = view.getChild('list_item');
    list.setRenderer(this, this.drawCard);
    list.on('clickitem', this, () => this.choose(list.selectedIndex));
  }

  /** Opens the list of phantom cards for the slot `record.posId` of a hero or a troop type. */
  override onDisplay(record: HeroPhantomPopupParam): boolean {
    const wearer = wearerByUid(record.type, record.uid);
    if (!wearer) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('lod_team_bg').url = ResConfig.getBg('ground_back');
    // The tab `btn_job0` has the cards whose skin shows no particular unit. Only heroes can wear such cards.
    view.getChild('btn_job0').visible = record.type === 'hero';
    this.wearer = wearer;
    this.slot = record.posId;
    // Makes `refreshAni` draw the figures again.
    this.shownFigures = '';
    const wornCard = record.cardInfo;
    this.chosenUid = wornCard ? uidOf(wornCard) : 0;
    for (const code of [
      API.ProtoHero_OpenHeroPhantomBodyInfoTrenchReq,
      API.ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    // A card was put on or taken off.
    for (const code of [API.ProtoHero_CanHeroPhantomBodyReq, API.ProtoBarracks_CanArmyPhantomBodyReq])
      GameEventManager.onMsg(code, this, this.eventPhantomBody, []);

    // If there are no cards for the wearer's job, shows all cards: others may suit him as well.
    const tabOfWearer = () => (this.cardsOf(wearer.job).length > 0 ? wearer.job : ALL_JOBS);
    const tab = wornCard ? jobOf(wornCard) : tabOfWearer();
    view.setPage('c_job', tab);
    this.showJob(tab);
    return true;
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  /** Called after a card has been put on or taken off. */
  private eventPhantomBody(change: Change): void {
    if (change !== Change.WEAR) this.chosenUid = 0;
    this.update();
  }

  private showJob(job: number): void {
    this.job = job;
    this.update();
  }

  private cardsOf(job: number): Card[] {
    const kind = this.wearer.side === 'hero' ? SkinKind.HERO : SkinKind.TROOP;
    return CharData.getPhantomCardsByJob(job === ALL_JOBS ? ANY_JOB : job, kind);
  }

  private update(): void {
    const list = this.view.getChild('list_item');
    this.draw();
    list.scrollToView(list.selectedIndex);
  }

  /**
   * Lists the cards of the chosen job and selects the chosen card, or the first row ("no card") if it is not listed.
   */
  private draw(): void {
    const { side, uid } = this.wearer;
    // The worn cards may have changed.
    this.wearer = wearerByUid(side, uid) ?? this.wearer;
    this.cards = sortedFor(this.wearer, this.cardsOf(this.job));
    const list = this.view.getChild('list_item');
    list.numItems = this.cards.length + 1;
    const selectedRow = this.cards.findIndex((card) => uidOf(card) === this.chosenUid) + 1;
    list.selectedIndex = selectedRow;
    this.choose(selectedRow);
  }

  /** Draws a row of the list. The first one means "no card". */
  private drawCard(index: number, row: UiOf<'Hero3/phantom_cell'>): void {
    const card = this.cards[index - 1];
    const slot = row.getChild('com_slot');
    row.setPage('c_tab', card ? CARD_PAGE : NO_CARD_PAGE);
    row.setPage('c_use', this.cellPage(card));
    if (card) ComSlot.setComSlot(slot, entryOf(card), false).setOnClick(false);
    else ComSlot.clear(slot);
  }

  private cellPage(card: Card | undefined): CardCell {
    if (!card) return CardCell.NO_CARD;
    if (!canWear(card, this.wearer)) return CardCell.UNSUITABLE;
    const isWorn = Number(card.bindTrenchNum) > 0;
    return isWorn ? CardCell.WORN : CardCell.FREE;
  }

  private get chosen(): Card | undefined {
    return this.cards.find((card) => uidOf(card) === this.chosenUid);
  }

  /** Shows what the card in a row of the list gives, who wears it, and how the wearer would look with it. */
  private choose(row: number): void {
    // The first row means "no card".
    const card = this.cards[row - 1];
    this.chosenUid = card ? uidOf(card) : 0;
    this.refreshAni(card);
    const { view } = this;
    view.setPage('c_num', !card);
    const skin = card && skinOf(card);
    this.showSkill(skin?.skill ?? '');
    showAttributes(view.getChild('list_prop'), attributeLines([skin?.prop]));
    if (!card || !skin) return;
    nameSkin(view.getChild('text_Name'), skin);
    ComFunConfig.getzZICON(view.getChild('lod_quality'), skin.quality - 1);
    view.getChild('text_limited').text = skin.desc;
    const owner = num(card.bindUid);
    view.getChild('text_on').text = owner
      ? TemplateReader.getLanguageById(WORN_BY_TEXT, nameByUid(this.wearer.side, owner))
      : '';
    view.setPage('c_state', this.state);
  }

  /** Shows the battle skill of a skin, or that it has none. `skill` has the form "kind:id". */
  private showSkill(skill: string): void {
    const { view } = this;
    const id = Number(skill.split(':')[1]);
    const hasSkill = !!id && !!TemplateReader.getTemplateById(TemplateReader.SKILL, id);
    view.setPage('c_skill', !hasSkill);
    const { name, desc } = hasSkill ? skillText(`${BATTLE_SKILL}:${id}`) : { name: '', desc: '' };
    view.getChild('com_skill_des').title = desc;
    view.getChild('text_skill_Name').text = name;
    if (!hasSkill) return;
    const slot = view.getChild('btn_main_skill');
    ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${id}:0`, false);
    slot.setPage('c_lv', LevelBadge.HIDDEN);
  }

  private get state(): State {
    const card = this.chosen;
    if (!card || !canWear(card, this.wearer)) return State.unsuitable;
    const owner = num(card.bindUid);
    if (!owner) return State.free;
    if (owner !== this.wearer.uid) return State.ofOtherUnit;
    return Number(card.bindTrenchNum) === this.slot ? State.inThisSlot : State.inOtherSlot;
  }

  /**
   * Shows how the chosen card changes the wearer's appearance. A hero is shown with his troops, troops with the hero
   * who leads them.
   */
  private refreshAni(card: Card | undefined): void {
    const [defaultHero, defaultTroops] = TemplateReader.getGameConfig(Setting.DEFAULT_FIGURES).split(':').map(Number);
    let heroFigure = defaultHero;
    let troopFigure = defaultTroops;
    if (card) {
      const { side, id } = this.wearer;
      const wearerFigure = phantomFigure(card);
      // A hero may have no troops, and troops may have no hero.
      const partner = side === 'hero' ? HeroData.getHeroById(id)?.itArmy : CampData.inst.getCamp(id)?.ithero;
      heroFigure = (side === 'hero' ? wearerFigure : partner) || defaultHero;
      troopFigure = (side === 'hero' ? partner : wearerFigure) || defaultTroops;
    }
    const figures = `${heroFigure}:${troopFigure}`;
    if (this.shownFigures === figures) return;
    this.shownFigures = figures;
    const place = this.view.getChild('lod_show').node;
    const facing = BattleConfig.DIR_BOTTOM_LEFT;
    formationAt(place).refresh(heroFigure, troopFigure, facing, ROW_DISTANCE, SOLDIER_DISTANCE, HERO_SCALE);
  }

  /** Puts the chosen card into the slot. Some cards need the player's consent first. */
  private wear(): void {
    const { chosen: card, state } = this;
    if (!card || state === State.inThisSlot || state === State.unsuitable) return;
    const question = this.questionBefore(card);
    if (question === null) {
      this.send(Change.WEAR);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: question,
      // The player may choose another card while the question is open.
      okHandler: Callback.of(this, this.send, [Change.WEAR, this.chosenUid]),
    });
  }

  /**
   * Question to the player if another hero or troop type would lose the card, or if the wearer already has a card of
   * the same skin, so that the skin's skill would not count again. Null if there is nothing to ask.
   */
  private questionBefore(card: Card): string | null {
    const { wearer } = this;
    const owner = num(card.bindUid);
    if (owner === wearer.uid) return null;
    if (owner) {
      const ownerName = nameByUid(wearer.side, owner);
      const isExchange = !!cardAt(wearer, this.slot);
      return isExchange
        ? TemplateReader.getLanguageById(EXCHANGE_TEXT, ownerName)
        : TemplateReader.getLanguageById(TAKE_TEXT, [ownerName, nameByUid(wearer.side, wearer.uid)]);
    }
    const hasSameSkin = cardsWornBy(wearer).some((worn) => num(worn.heroSkinId) === num(card.heroSkinId));
    return hasSameSkin ? TemplateReader.getLanguageById(SAME_SKIN_TEXT) : null;
  }

  private send(change: Change, card = this.chosenUid): void {
    const { side, uid } = this.wearer;
    if (side === 'hero') HeroLogic.sendCanHeroPhantomBodyReq(uid, this.slot, card, change);
    else CampLogic.sendCanArmyPhantomBodyReq(uid, this.slot, card, change);
  }
}

/** The job tab on which a card is listed: the job of the hero or troop type that its skin shows. */
function jobOf(card: Card): number {
  // "kind:id"
  const [kind, id] = (skinOf(card)?.mod ?? '').split(':').map(Number);
  if (kind === SkinKind.HERO) return TemplateReader.getTemplateById(TemplateReader.HERO, id)?.job ?? NO_JOB;
  if (kind === SkinKind.TROOP) return TemplateReader.getTemplateById(TemplateReader.ARMY, id)?.job ?? NO_JOB;
  return NO_JOB;
}
