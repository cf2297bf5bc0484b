import { useEffect, useState } from 'react';
import { getServerOffers } from '../../foundation/actions/authActions.ts';
import { appConfig } from '../../foundation/appConfig.ts';
import { useAppDispatch } from '../../foundation/storeHooks.ts';

/** What the server has besides passwords. Nothing is promised until it has answered, and no lack is told. */
export const useServerOffers = () => {
  const dispatch = useAppDispatch();
  const [offers, setOffers] = useState({
    google: false,
    mail: false,
    ai: true,
    support: false,
    sendsNothing: false,
  });
  useEffect(() => {
    let left = false;
    const ask = async () => {
      const reply = await dispatch(getServerOffers()).catch(() => undefined);
      const { google = true, mail = true, ai = true, support = true } = reply?.data?.data ?? {};
      if (!left)
        setOffers({ google: google && appConfig.enableGoogleAuth, mail, ai, support, sendsNothing: !mail });
    };
    void ask();
    // Whoever has set something up meanwhile comes back to see it.
    window.addEventListener('focus', ask);
    return () => {
      left = true;
      window.removeEventListener('focus', ask);
    };
  }, [dispatch]);
  return offers;
};
