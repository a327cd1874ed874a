import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { HeroFigures } from './HeroFigures';

/** A player who is shown in the search animation before a match. */
export interface Duelist {
  name: string;
  factionUid: number;
  /** Portrait and frame, as "hero id:frame id". */
  icon: string;
  power: string;
  score: string;
}

const UNKNOWN_NAME_TEXT = 912104;
const UNKNOWN_POWER_TEXT = 912105;

/** Pages of `c_style`: who is shown on a card. */
enum CardOf {
  PLAYER,
  OPPONENT,
}

/** Page of `c_result` before the battle. */
const NO_RESULT = 0;

/** Three unknown players for the search animation, each with a different hero. */
export const unknownPlayers = (): Duelist[] =>
  ComFunConfig.randArrayValue(HeroLogic.getAllSeeHero(), 3).map(({ id }) => ({
    name: TemplateReader.getLanguageById(UNKNOWN_NAME_TEXT),
    factionUid: 0,
    icon: `${id}:0`,
    power: TemplateReader.getLanguageById(UNKNOWN_POWER_TEXT),
    score: '--',
  }));

type Card = UiOf<'Arena/duelist'>;

/** Shows the player on his card of the search animation. `figures` draws the picture of his hero. */
export function showSelf(card: Card, figures: HeroFigures, score: string, power: number): void {
  const details = card.getChild('com_player1');
  card.setPage('c_style', CardOf.PLAYER);
  details.getChild('text_name1').text = LegionData.getLegName(CharData.charName);
  details.getChild('text_integral1').text = score;
  details.getChild('text_power1').text = ComFunConfig.frameValue2(power);
  PlayerHeadFrameLogic.updateHead(details.getChild('com_playerhead'));
  figures.show(details.getChild('lod_hero'), CharData.getHeadId);
}

/** Shows an opponent, or during the search a player who may become one. */
export function showDuelist(card: Card, figures: HeroFigures, player: Duelist): void {
  const details = card.getChild('com_player2');
  const [hero] = player.icon.split(':');
  card.setPage('c_style', CardOf.OPPONENT);
  card.setPage('c_result', NO_RESULT);
  details.getChild('text_name2').text = LegionData.getLegName(player.name, player.factionUid);
  details.getChild('text_power2').text = player.power;
  details.getChild('text_integral2').text = player.score;
  PlayerHeadFrameLogic.showHeadOf(details.getChild('com_playerhead'), player.icon);
  figures.show(details.getChild('lod_hero'), Number(hero));
}
