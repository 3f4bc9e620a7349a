import { useEffect } from 'react';
import { ContactsDetailPanel } from './detail';
import { ContactsLeftNav } from './nav';
import { listenToGroups } from './pushes';
import { store } from './store';
import './panel.css';

/** The contacts. What was loaded goes with the user. */
export function ContactsPanel() {
  useEffect(() => {
    const stop = listenToGroups();
    return () => {
      stop();
      store.action.contacts.destroy();
      store.action.cloud.destroy();
    };
  }, []);
  return (
    <div className="panel-contacts">
      <ContactsLeftNav />
      <ContactsDetailPanel />
    </div>
  );
}
