#pragma once

class Pages;

/// The screen "account" and the gate "restore_session".
void addAccountPages(Pages& pages);

/// Starts the cloud sync, and keeps the backend told of the language of its mails.
void startAccountServices();
