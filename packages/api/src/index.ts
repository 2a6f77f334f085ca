// The one client of the service, its path table and one file for each business area.
export {};
