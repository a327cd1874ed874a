import { ManageBasis } from '../../core/ManageBasis';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ChatLink } from '../../social/chatLinks';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import type { ArmyClassData } from '../troops/ArmyClassData';
import type { HeroDataClass } from './HeroDataClass';

type Shared = { hero: HeroDataClass } | { troops: ArmyClassData };

/** Sends a chat message with a link that shows the player's hero or troops. */
function share(unit: Shared, strChannel: ChatTypeInterface): void {
  const isHero = 'hero' in unit;
  const { uid, id, lv, star } = isHero ? unit.hero : unit.troops;
  // Troop types have no rank. Their links have the quality twice.
  const rank = isHero ? unit.hero.rank : unit.troops.quality;
  const quality = isHero ? unit.hero.potential : unit.troops.quality;
  ChatLogic.sendChatLinkInfo({
    chatLinkID: isHero ? ChatLink.HERO : ChatLink.TROOP,
    strChannel,
    linkValue: [CharData.playerUid, uid, id, rank, lv, star, quality].join(':'),
    linkText: CharData.charName,
  });
}

/** Sets up a button that shares a hero or troops in the public chat or in the legion's chat. */
export function shareButton(button: UiComponent, unit: () => Shared | null): ComSelectItem {
  const shareIn = (channel: () => ChatTypeInterface) => () => {
    const shown = unit();
    if (shown) share(shown, channel());
  };
  const publicChannel = () =>
    ManageBasis.CrossServerLogic.isCrossService()
      ? ChatTypeInterface.CHAT_TYPE_FW_CROWW
      : ChatTypeInterface.CHAT_TYPE_WORLD;
  return ComSelectItem.setSelectItem(
    button,
    shareIn(publicChannel),
    shareIn(() => ChatTypeInterface.CHAT_TYPE_LEGION),
  );
}
