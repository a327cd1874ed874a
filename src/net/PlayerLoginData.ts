/** Account data of a login, from the account form or from the distribution channel (platform that offers the game). */
export class PlayerLoginData {
  channelId = 0;
  otherParam = '';
  cert = '';
  /**
   * If true, the server refuses an unknown account instead of creating it, so that a mistyped name creates no account.
   */
  isKnown = false;

  /** `password` is the channel's token if the channel handled the login. `platform` is "0" for the account form. */
  constructor(
    public passport = '',
    public password = '',
    public platform = '0',
  ) {}
}
