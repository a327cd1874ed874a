import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showIncome, incomeOf } from '../../worldmap/offices/officePay';
import { conditionPage } from '../conditionPage';
import type { GodOfWarSettlementData, MovedTeam } from './GodOfWarSettlementData';

const RESERVE_TEXT = 705011;
const CITY_TEXT = 503101;
const OFFICE_TEXT = 503102;
/** Counts as gained by a player who had no place. Any number above 0 shows the arrow that points up. */
const FIRST_PLACE_GAINED = 1;

type Window = UiOf<'Arena/GodLayer2'>;

export const withSign = (change: number) => `${change >= 0 ? '+' : ''}${change}`;

/** Shows in the result window the player's score and place before and after a duel in the pantheon. */
export function showDuel(view: Window, record: GodOfWarSettlementData): void {
  const { changeValue: scoreChange, scoreOld, score } = record;
  view.getChild('text_pointL').text = String(scoreOld);
  view.getChild('text_pointR').text = String(score);
  const change = view.getChild('text_pointChange');
  change.text = withSign(scoreChange);
  change.color = scoreChange > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;

  // A player who had no place before the duel has risen.
  const { rankOld: oldPlace, rank: place } = record;
  const hadPlace = !!oldPlace;
  const placesGained = hadPlace ? oldPlace - place : FIRST_PLACE_GAINED;
  view.getChild('text_noRank').visible = !hadPlace;
  view.getChild('text_rankL').visible = hadPlace;
  view.getChild('text_rankL').text = String(oldPlace);
  view.getChild('text_rankR').text = String(place);
  const arrow = view.getChild('lod_rankChange');
  arrow.visible = place !== oldPlace;
  arrow.url = ResConfig.getArrowbyState(placesGained);
}

/** Shows in the result window the city office (official post) that the player has won, and what it pays. */
export function showOffice(view: Window, { cityTm: city, officerTm: office }: GodOfWarSettlementData): void {
  view.getChild('text_city').text = TemplateReader.getLanguageById2(CITY_TEXT, city?.name ?? '');
  view.getChild('text_office').text = TemplateReader.getLanguageById2(OFFICE_TEXT, office?.name ?? '');
  const officer = view.getChild('com_cityofficer');
  PlayerHeadFrameLogic.updateHead(officer.getChild('com_player'));
  officer.getChild('icon').url = ResConfig.getIconAPosition(office?.image ?? '');
  showIncome(view.getChild('lst_output'), city && office ? incomeOf(city.id, office) : []);
}

/** Draws on which layer of the tower a team was before a fight, and where it is now. */
export function drawMovedTeam(item: UiOf<'Arena/GodLayer2.lst_change_item'>, team: MovedTeam): void {
  showLayer(item.getChild('com_before'), team, team.beforeLayer);
  showLayer(item.getChild('com_next'), team, team.layer);
}

/** Shows a tower team on a layer. Layer 0 is the reserve. */
function showLayer(place: UiOf<'Arena/moved_team'>, { index, first: firstHero }: MovedTeam, layer: number): void {
  ComSlot.createEx(place.getChild('slot').getChild('hero'), { type: ComSlot.HERO, itemID: firstHero });
  place.getChild('com_job').setPage('c_state', conditionPage(index));
  place.getChild('text_num').text =
    layer > 0 ? TemplateReader.getLanguageById2(Text.LAYER, layer) : TemplateReader.getLanguageById(RESERVE_TEXT);
}
