import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ArenaData } from './ArenaData';
import type { ArenaFights } from './ArenaFights';
import { ArenaLogic } from './ArenaLogic';
import { HeroFigures } from '../HeroFigures';
import { drawOpponent } from './opponentCard';
import { fightOrSweep, showOpponentsTeam } from './opponentTeam';
import type { RefreshUser } from './RefreshUser';

type Card = UiOf<'Arena/opponent'>;

/** Number of opponents that the window shows. */
const OPPONENTS = 5;
/**
 * `playerUid` of opponents that the server generates. Their whole team is already in the list, so no request is needed.
 */
const GENERATED_OPPONENT_UID = 1;

/**
 * Cards of the five opponents in the arena's main window. While another stage (league) than the player's own is
 * selected, they show its best players, who cannot be fought.
 */
export class OpponentCards {
  /** The stage whose players are shown. */
  selectStage = 1;
  readonly figures = new HeroFigures(0.82);

  constructor(
    private readonly view: UiOf<'Arena/ArenaMain'>,
    private readonly fights: ArenaFights,
  ) {
    const list = view.getChild('lst_team');
    list.setRenderer(this, this.drawCard);
    // The first opponent has the best place: his card is the largest one.
    list.itemProvider = (index) => `ui://Arena/${index ? 'opponent' : 'opponent_best'}`;
  }

  /** Shows the cards, which are hidden while other opponents are requested. */
  show(): void {
    const list = this.view.getChild('lst_team');
    list.visible = true;
    this.update();
    this.view.setPage('c_vacant', !list.children.some(({ visible }) => visible));
  }

  update(): void {
    this.view.getChild('lst_team').numItems = OPPONENTS;
  }

  /** Shows an opponent or, while another stage (league) is selected, one of its best players. */
  private drawCard(index: number, card: Card): void {
    const isOwnStage = this.selectStage === ArenaData.stage;
    const user = isOwnStage ? ArenaData.inst.getRefreshList(index) : this.bestPlayer(index + 1);
    const isVacant = !user.playerUid;
    card.visible = !isVacant;
    card.name = `opponent_${index}`;
    card.setPage('c_grade', isVacant || !isOwnStage);
    drawOpponent(card, user);
    this.figures.show(card.getChild('gra_hero'), user.first);
    this.setCardButtons(card, user);
  }

  /** A player from the ranking of the selected stage (league). His `playerUid` is 0 if the place is vacant. */
  private bestPlayer(place: number): RefreshUser {
    const holder = ArenaData.getRankData(place, this.selectStage);
    const [portrait] = holder.headFrame.split(':');
    return { ...holder, playerUid: holder.id, first: Number(portrait) };
  }

  /** The button of a card fights the opponent. A tap anywhere else on the card shows his team. */
  private setCardButtons(card: Card, user: RefreshUser): void {
    const fightButton = card.getChild('btn_challenge');
    const teamButtons = [card.getChild('btn_check'), card.getChild('click_area')];
    fightButton.title = fightOrSweep(user.ranking);
    card.getChild('btn_check').visible = user.playerUid > 0;
    // Cards are reused: remove the actions for their previous opponent.
    for (const button of [fightButton, ...teamButtons]) button.offAll(this);
    if (!user.playerUid) return;
    // A tap must have only one of the two effects, so it does not reach other parts of the card.
    fightButton.onClick(this, (info?: PointerInfo) => {
      info?.stop();
      this.fights.challenge(user);
    });
    for (const button of teamButtons)
      button.onClick(this, (info?: PointerInfo) => {
        info?.stop();
        if (user.playerUid === GENERATED_OPPONENT_UID) showOpponentsTeam(user, this.selectStage);
        else ArenaLogic.SendSinglePlayer(user.playerUid, this.selectStage);
      });
  }
}
