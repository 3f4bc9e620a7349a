import { useEffect } from 'react';
import { ContactsDetailPanel } from './detail';
import { ContactsLeftNav } from './nav';
import { listenToGroups } from './pushes';
import { store } from './store';
import './panel.css';

/** The tab "contact". Clears what was loaded when the user logs out. */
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
