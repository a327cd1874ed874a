import { ManageBasis } from '../../core/ManageBasis';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import type { ArmyClassData } from '../troops/ArmyClassData';
import type { HeroDataClass } from './HeroDataClass';

/** Kinds of links in the chat. */
const HERO_LINK = 4;
const TROOP_LINK = 5;

type Shared = { hero: HeroDataClass } | { troops: ArmyClassData };

function share(unit: Shared, strChannel: ChatTypeInterface): void {
  const record = 'hero' in unit ? unit.hero : unit.troops;
  const [first, last] =
    'hero' in unit ? [unit.hero.rank, unit.hero.potential] : [unit.troops.quality, unit.troops.quality];
  const linkValue = [CharData.playerUid, record.uid, record.id, first, record.lv, record.star, last].join(':');
  ChatLogic.sendChatLinkInfo({
    chatLinkID: 'hero' in unit ? HERO_LINK : TROOP_LINK,
    strChannel,
    linkValue,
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
