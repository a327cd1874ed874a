/** Who logs in: from the account form, or from the channel's own login. */
export class PlayerLoginData {
  channelId = 0;
  otherParam = '';
  cert = '';
  /** The account must be there already, since a new one would be a typing mistake. */
  isKnown = false;

  /** `password` is the channel's token when it logged the player in; `platform` is "0" for the account form. */
  constructor(
    public passport = '',
    public password = '',
    public platform = '0',
  ) {}
}
